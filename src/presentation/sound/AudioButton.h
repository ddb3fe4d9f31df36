#pragma once

#include "base/Event.h"
#include "boot/LifecycleBroadcasting.h"

// Stands in a template beside a toggle, and makes it one of the player's two sound switches. Its button sends
// "ButtonClicked".
class AudioButton : public LifecycleBroadcaster {
public:
    static void Describe(auto& type) {
        type.template Extends<LifecycleBroadcaster>()
            .Field("buttonToggle", &AudioButton::buttonToggle)
            .Message("ButtonClicked", &AudioButton::ButtonClicked);
    }

    Event<> clicked;

    // Tells the toggle, which may be a copy below that object, with the message "SetIsOn".
    void SetStatus(bool isOn) {
        if (buttonToggle) buttonToggle->SendToTree("SetIsOn", isOn);
    }
    void ButtonClicked() { clicked.Raise(); }

    Handle<SceneObject> buttonToggle;
};

// Which switch it is.
class SoundButton : public AudioButton {
public:
    static void Describe(auto& type) { type.template Extends<AudioButton>(); }
};
class MusicButton : public AudioButton {
public:
    static void Describe(auto& type) { type.template Extends<AudioButton>(); }
};
