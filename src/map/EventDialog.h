#pragma once

#include <string>

#include "ui/AnimatedButton.h"

// The small dialog that all events share, UI/Blocks/EventDialog: a picture in a window, how long it lasts, what is
// said, and one button. Its ribbon and its cross are those of the DialogFrame on the same object.
class EventDialog final : public Component {
public:
    static void Describe(Description<EventDialog>& type);

    std::string Stage() const { return stage->SpriteName(); }
    void SetStage(const std::string& spriteName) { stage->SetSpriteName(spriteName); }
    std::string Message() const { return message->Text(); }
    void SetMessage(std::string text) { message->SetText(std::move(text)); }
    std::string TimeLeft() const { return timeLeft->Text(); }
    void SetTimeLeft(const std::string& text);  // an empty text hides its plate
    std::string ButtonTitle() const { return button->Title(); }
    void SetButtonTitle(std::string text) { button->SetTitle(std::move(text)); }
    MethodReference Receiver() const { return button->Receiver(); }
    void SetReceiver(MethodReference receiver) { button->SetReceiver(std::move(receiver)); }

    bool ClickOnEscapeKey() const { return button->Button().clickOnEscapeKey; }
    // Use this when the dialog has no cross.
    void SetClickOnEscapeKey(bool isOn) { button->Button().clickOnEscapeKey = isOn; }

protected:
    void Started() override;

private:
    Handle<UISprite> stage;
    Handle<UILabel> message, timeLeft;
    Handle<SceneObject> time;  // the plate
    Handle<ButtonWithTitle> button;
};
