#include "map/EventDialog.h"

#include "ui/Dialogs.h"
#include "ui/UIButton.h"

void EventDialog::Describe(Description<EventDialog>& type) {
    type.Extends<Component>()
        .Field("stage", &EventDialog::stage)
        .Field("message", &EventDialog::message)
        .Field("timeLeft", &EventDialog::timeLeft)
        .Field("time", &EventDialog::time)
        .Field("button", &EventDialog::button)
        .Property("Stage", &EventDialog::SetStage, &EventDialog::Stage, std::string("stage-night"))
        .Property("Message", &EventDialog::SetMessage, &EventDialog::Message)
        .Localizable()
        .Property("TimeLeft", &EventDialog::SetTimeLeft, &EventDialog::TimeLeft)
        .Property("ButtonTitle", &EventDialog::SetButtonTitle, &EventDialog::ButtonTitle)
        .Localizable()
        .Property("Receiver", &EventDialog::SetReceiver, &EventDialog::Receiver)
        .Property("ClickOnEscapeKey", &EventDialog::SetClickOnEscapeKey, &EventDialog::ClickOnEscapeKey);
}

// The back key presses the cross. Without a cross it presses the button, which is the only way out.
void EventDialog::Started() {
    button->Owner().Need<UIButton>().clickOnEscapeKey = !Owner().Need<DialogFrame>().HasCloseButton();
}

// Shows the time on its plate. The plate hangs into the window, so the message gets less room.
void EventDialog::SetTimeLeft(const std::string& text) {
    timeLeft->SetText(text);
    if (time->IsActiveSelf() == !text.empty()) return;
    time->SetActive(!text.empty());
    constexpr float plate = 16;
    const float room = text.empty() ? plate : -plate;
    auto& place = message->Owner().Need<UIElement>();
    place.SetSizeAndDoLayout(place.Size() + vec2(0, room));
    place.SetLocalPosition(place.LocalPosition() + vec2(0, room / 2));
}
