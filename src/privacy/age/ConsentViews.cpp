#include "privacy/age/ConsentViews.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "runtime/FiberHelper.h"
#include "ui/Dialogs.h"
#include "ui/UIButton.h"

void UserConsentView::Describe(Description<UserConsentView>& type) {
    type.Extends<UIView>()
        .Field("frame", &UserConsentView::frame)
        .Field("terms", &UserConsentView::terms)
        .Field("privacy", &UserConsentView::privacy);
    type.Message("OnConfirm", &UserConsentView::OnConfirm)
        .Message("OnClose", &UserConsentView::OnClose)
        .Message("OnInformation", &UserConsentView::OnInformation)
        .Message("OnPrivacy", &UserConsentView::OnPrivacy);
}

void UserConsentView::ViewLoad(const ViewParameters&) {
    // The cross ends the game. A player who presses the back key to close the dialog doesn't want that.
    frame->GetInstance()->Find("Close")->Need<UIButton>().clickOnEscapeKey = false;
    const auto* shownBy = Parameter<std::shared_ptr<AgeInfoManager>>(0);
    if (!shownBy) return;
    manager = *shownBy;
    const float rowHeight = terms->LocalPosition().y - privacy->LocalPosition().y;
    if (manager->pages->Terms().empty()) TakeOut(*terms, rowHeight);
    if (manager->pages->Privacy().empty()) TakeOut(*privacy, rowHeight);
}

// Hides a row. The parts above and below move together, and the frame shrinks around its middle.
void UserConsentView::TakeOut(SceneObject& row, float height) {
    row.SetActive(false);
    const float middle = row.LocalPosition().y;
    for (const auto& part : Owner().Children()) {
        const vec3 place = part->LocalPosition();
        if (part.get() != &frame->Owner())
            part->SetLocalPosition(place - vec3(0, std::copysign(height / 2, place.y - middle), 0));
    }
    auto& edge = frame->Owner().Need<UIElement>();
    edge.SetSizeAndDoLayout(edge.Size() - vec2(0, height));
}

void UserConsentView::OnClose() {
    if (manager) manager->exit->quit();
}
void UserConsentView::OnInformation() {
    if (manager) URLHelper::OpenWebAddress(manager->pages->Terms());
}
void UserConsentView::OnPrivacy() {
    if (manager) URLHelper::OpenWebAddress(manager->pages->Privacy());
}

// ---- The buttons of the age

void AgeInfoIncrementButton::Describe(Description<AgeInfoIncrementButton>& type) {
    type.Extends<Component>()
        .Field("isNegative", &AgeInfoIncrementButton::isNegative)
        .Message("OnPress", &AgeInfoIncrementButton::OnPress)
        .Message("OnPressCancelled", &AgeInfoIncrementButton::Release);
}

void AgeInfoIncrementButton::Started() {
    // If the player has left the game with his finger on the button, it is no longer held when he comes back.
    if (const auto lifeCycle = ManagerRepository::Find<IApplicationLifeCycleEvents>())
        returned = lifeCycle->applicationWillEnterForeground.Subscribe([this] { Release(); });
}

void AgeInfoIncrementButton::OnPress(bool isDown) {
    if (!isDown) return Release();
    Step(1);
    loopFiber->Start(Repeat());
}

Routine AgeInfoIncrementButton::Repeat() {
    constexpr float initialWait = 0.5f, increment = 0.1f;
    constexpr int stepsOfASize = 20;  // in two seconds
    co_yield FiberHelper::Wait(initialWait);
    for (int size = 1;; size = size == 1 ? 2 : size + 2) {
        for (int i = 0; i < stepsOfASize; ++i) {
            co_yield FiberHelper::Wait(increment);
            Step(size);
        }
    }
}

// ---- The age

void AgeInfoView::Describe(Description<AgeInfoView>& type) {
    type.Extends<UserConsentView>()
        .Field("labelAge", &AgeInfoView::labelAge)
        .Field("buttonIncrement", &AgeInfoView::buttonIncrement)
        .Field("buttonDecrement", &AgeInfoView::buttonDecrement);
}

void AgeInfoView::ViewLoad(const ViewParameters& parameters) {
    UserConsentView::ViewLoad(parameters);
    steps.clear();
    for (const auto& button : {buttonIncrement, buttonDecrement})
        steps.push_back(button->onValueIncrement.Subscribe([this](int value) { OnValueIncrement(value); }));
    selectedAge = 0;
    OnValueIncrement(0);
}

void AgeInfoView::OnValueIncrement(int value) {
    selectedAge = std::clamp(selectedAge + value, 0, maxAge);
    labelAge->SetText(std::to_string(selectedAge) + (selectedAge == maxAge ? "+" : ""));
}

void AgeInfoView::OnConfirm() {
    const int threshold = manager ? manager->GetAgeThreshold() : 0;
    if (selectedAge >= threshold) return Close(Accepted{selectedAge});
    DialogViewProvider().ShowMessageBox(
        L::Get("Unable to continue"),
        Text::Fill(L::Get("You must be at least {0} to play Dabbleroo."), {std::to_string(threshold)}), L::Get("OK"),
        "");
}
