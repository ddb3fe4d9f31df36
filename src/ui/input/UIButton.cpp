#include "ui/UIButton.h"

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/scene/SourceLine.h"
#include "ui/Instantiator.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

std::string lastActivatedMethod;

// A button whose receiver is a template, "$Map/TeaView", shows this view.
void ShowView(const SceneObject& itsTemplate) {
    if (const auto* view = itsTemplate.Get<UIView>()) UIViewManager::Instance().ShowViewFromPrefab(*view);
}

// For crash reports. All copies of one template are called alike, so the place of such a copy is named instead.
std::string DescribePress(const SceneObject& button, const std::string& message, const std::any& payload) {
    const SceneObject* place = button.Parent();
    const auto* slot = place ? place->Get<InstantiatorBase>() : nullptr;
    const std::string& name = slot && slot->GetInstance() == &button ? place->Name() : button.Name();
    const auto* number = std::any_cast<int>(&payload);
    const auto* text = std::any_cast<std::string>(&payload);
    return fmt::format("Button:{},RecievingMethod:{},Payload:{}", name, message,
                       number ? std::to_string(*number)
                       : text ? *text
                              : "null");
}

}  // namespace

void UIButton::Describe(Description<UIButton>& type) {
    type.Extends<Component>()
        .Field("receiver", &UIButton::receiver)
        .Field("ID", &UIButton::payloadAsInt)
        .Field("clickOnEscapeKey", &UIButton::clickOnEscapeKey)
        .Field("clickType", &UIButton::clickType)
        .Field("pressSpeedCurve", &UIButton::pressSpeedCurve)
        .Message("OnPress", &UIButton::OnPress)
        .Message("OnHeld", &UIButton::OnHeld)
        .Message("OnClick", &UIButton::OnClick)
        .Message("OnPressCancelled", &UIButton::OnPressCancelled)
        .Property("Receiver", &UIButton::receiver)
        .Property("PayloadAsInt", &UIButton::payloadAsInt, -1)
        .Property("ClickOnEscapeKey", &UIButton::clickOnEscapeKey);
}

const std::string& UIButton::LastActivatedMethod() { return lastActivatedMethod; }

void UIButton::OnPress(bool isDown) {
    if (!IsEnabled()) return;
    if (!isDown) {
        if (isPressed && isOnButton) buttonReleased.Raise(*this);
        isPressed = isOnButton = false;
        return;
    }
    pressedDown.Raise(*this);
    wasHeld = isPressed = isOnButton = true;
    pressTime = Time::Now();
    if (clickType != ClickType::Click) FireEvent();
}

void UIButton::OnPressCancelled() {
    if (isPressed && isOnButton) buttonReleased.Raise(*this);
    isPressed = isOnButton = false;
}

void UIButton::OnHeld(bool isOver) {
    if (!IsEnabled() || isOver == wasHeld) return;
    wasHeld = isOnButton = isOver;
    if (isPressed) (isOver ? pressedDown : buttonReleased).Raise(*this);
}

void UIButton::OnClick() {
    if (!IsEnabled() || clickType != ClickType::Click) return;
    pressedDown.Raise(*this);
    FireEvent();
    buttonReleased.Raise(*this);
}

void UIButton::Update() {
    if (clickOnEscapeKey && UIViewManager::Instance().IsEscapeKeyDownAndAvailable(Owner().Layer())) FireEvent();
    if (clickType != ClickType::Hold || !isPressed || !isOnButton || UICamera::InputDisabled()) return;
    timeSinceFired += Time::Delta();
    const float rate = pressSpeedCurve.Evaluate(Time::Now() - pressTime);
    if (rate > 0 && timeSinceFired > 1 / rate) FireEvent();
}

void UIButton::FireEvent() {
    // The first tap counts: one that comes while the view closes was meant for what stood there.
    const auto* view = Owner().GetAbove<UIView>();
    if (view && view->IsClosing()) return;
    timeSinceFired = 0;
    const Handle<UIButton> self = this;
    clicked.Raise(*this);
    if (!self || !receiver.receiver) return;
    if (!receiver.receiver->IsInScene()) return ShowView(*receiver.receiver);
    if (receiver.message.empty()) return;
    lastActivatedMethod = receiver.message;
    const UIEvent event{&Owner(), payloadAsInt >= 0 ? std::any(payloadAsInt) : payload};
    if (UIViewManager::Exists())
        UIViewManager::Instance().LogAction(DescribePress(Owner(), receiver.message, event.payload));
    if (!receiver.Call(event))
        Log::Error("nothing on '{}' handles '{}' of the button {}", receiver.receiver->Path(), receiver.message,
                   Whereabouts(Owner()));
}
