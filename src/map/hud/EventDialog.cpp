#include "map/EventDialog.h"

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

void EventDialog::SetTimeLeft(const std::string& text) {
    timeLeft->SetText(text);
    time->SetActive(!text.empty());
}
