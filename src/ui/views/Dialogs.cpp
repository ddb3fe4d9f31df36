#include "ui/Dialogs.h"

#include <cmath>
#include <utility>

#include "boot/RequestSwitch.h"
#include "ui/AnimatedButton.h"
#include "ui/UICamera.h"
#include "ui/render/EdgeColors.h"

void DialogFrame::Describe(Description<DialogFrame>& type) {
    type.Extends<Component>()
        .Field("title", &DialogFrame::title)
        .Field("closeButton", &DialogFrame::closeButton)
        .Field("ribbon", &DialogFrame::ribbon)
        .Property("Title", &DialogFrame::SetTitle, &DialogFrame::Title)
        .Localizable()
        .Property("HasCloseButton", &DialogFrame::SetHasCloseButton, &DialogFrame::HasCloseButton)
        .Property("CloseReceiver", &DialogFrame::SetCloseReceiver, &DialogFrame::CloseReceiver)
        .Property("Ribbon", &DialogFrame::SetRibbon, &DialogFrame::Ribbon, std::string("ribbon"));
}
void DialogFrame::SetTitle(std::string text) {
    if (title) title->SetText(std::move(text));
}
void DialogFrame::SetHasCloseButton(bool hasOne) {
    if (closeButton) closeButton->Owner().SetActive(hasOne);
}
void DialogFrame::SetCloseReceiver(MethodReference receiver) {
    if (closeButton) closeButton->receiver = std::move(receiver);
}
void DialogFrame::SetRibbon(const std::string& spriteName) {
    if (!ribbon) return;
    ribbon->SetSpriteName(spriteName);
    OutlineLikeEdge(*title, spriteName == "ribbon" ? "ribbon-blue" : spriteName);
}

// ---- The message box

void MessageBoxView::Describe(Description<MessageBoxView>& type) {
    type.Extends<UIView>()
        .Field("frame", &MessageBoxView::frame)
        .Field("button0", &MessageBoxView::button0)
        .Field("button1", &MessageBoxView::button1)
        .Field("message", &MessageBoxView::message)
        .Field("icon", &MessageBoxView::icon)
        .Message("Button0Clicked", &UIView::CloseWith<0>)
        .Message("Button1Clicked", &UIView::CloseWith<1>);
}

void MessageBoxView::Created() {
    UIView::Created();
    messageSize = message->Size();
    messagePlace = message->Element()->LocalPosition();
}

std::string MessageBoxView::Text(std::size_t index) const {
    const auto* text = Parameter<std::string>(index);
    return text ? *text : std::string();
}

void MessageBoxView::ViewLoad(const ViewParameters&) {
    frame->GetInstance<DialogFrame>()->SetTitle(Text(0));
    message->SetText(Text(1));
    button0->GetInstance<ButtonWithTitle>()->SetTitle(Text(2).empty() ? UIViewManager::Localize("OK") : Text(2));
    const bool isQuestion = !Text(3).empty();
    if (isQuestion) button1->GetInstance<ButtonWithTitle>()->SetTitle(Text(3));
    button1->Owner().SetActive(isQuestion);
    // The back key answers "no" to a question, and closes a message.
    button0->GetInstance<UIButton>()->clickOnEscapeKey = !isQuestion;
    button1->GetInstance<UIButton>()->clickOnEscapeKey = isQuestion;
    const float side = isQuestion ? std::abs(button1->Owner().LocalPosition().x) : 0;
    button0->Owner().SetLocalPosition({-side, button0->Owner().LocalPosition().y, button0->Owner().LocalPosition().z});

    // Without a picture the text takes the picture's place.
    const std::string picture = Text(4);
    icon->Owner().SetActive(!picture.empty());
    if (!picture.empty()) icon->SetSpriteName(picture);
    const float room = picture.empty() ? icon->Size().x : 0;
    message->Element()->SetSize(messageSize + vec2(room, 0));
    message->Element()->SetLocalPosition(messagePlace - vec2(room / 2, 0));
}

// ---- Progress

void ProgressView::Describe(Description<ProgressView>& type) {
    type.Extends<UIView>().Field("title", &ProgressView::title);
}
void ProgressView::ViewLoad(const ViewParameters&) {
    const auto* text = Parameter<std::string>(0);
    title->Owner().SetActive(text && !text->empty());
    if (text) title->SetText(*text);
}

// ---- By themselves

namespace {

bool DoScreensRest() {
    const UIViewManager& views = UIViewManager::Instance();
    for (int i = 0; i < views.StackCount(); ++i) {
        if (const UIView* view = views.GetAtIndex(i); view && !view->MayBeInterrupted()) return false;
    }
    return !RequestSwitch::AreRequestsBlocked() && !UICamera::InputDisabled() && !views.AnyViewsAnimating() &&
           !views.IsFading() && views.FrontFill() == 0;
}

}  // namespace

Routine ShowUnasked(std::function<UIViewState()> show, EnumeratorResult<int> answer) {
    do {
        while (!DoScreensRest()) co_yield NextFrame{};
        const UIViewState shown = show();
        co_yield shown.WaitForClose();
        answer.value = shown.ClosingNumber();
    } while (answer.value < 0);
}

Routine DialogViewProvider::TellUnasked(std::string header, std::string message, std::string button) {
    return ShowUnasked([=] { return DialogViewProvider().ShowMessageBox(header, message, button, {}); });
}

// ---- Asked for from elsewhere

UIViewState DialogViewProvider::ShowProgressView(std::string message) {
    return UIViewManager::Instance().ShowView<ProgressView>(std::move(message));
}
UIViewState DialogViewProvider::ShowMessageBox(std::string title, std::string message, std::string buttonName0,
                                               std::string buttonName1) {
    return UIViewManager::Instance().ShowView<MessageBoxView>(std::move(title), std::move(message),
                                                              std::move(buttonName0), std::move(buttonName1));
}

UIView* DialogViewProvider::ShowBasicDialogView(std::string header, std::string message, std::string button0,
                                                std::string button1) {
    return ShowMessageBox(std::move(header), std::move(message), std::move(button0), std::move(button1)).View();
}
UIView* DialogViewProvider::ShowSpinnerView(std::string message) { return ShowProgressView(std::move(message)).View(); }

void DialogViewProvider::CloseBasicDialogView(Handle<UIView> view) {
    if (view) view->Close(0);
}

Routine DialogViewProvider::WaitForClosingResult(Handle<UIView> view, EnumeratorResult<std::any> result) {
    while (view && !view->IsClosing()) co_yield NextFrame{};
    if (view) result.value = view->ClosingResult();
}
