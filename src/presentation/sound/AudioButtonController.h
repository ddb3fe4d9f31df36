#pragma once

#include <vector>

#include "presentation/IAudioManager.h"
#include "presentation/sound/AudioButton.h"

// Lets all buttons of one kind show and turn their switch. Those of a closed view hear nothing, and are told when it
// opens again.
template <class Button>
class AudioButtonController final : public ComponentLifecycleHandler<Button> {
public:
    AudioButtonController(IAudioManager& audio, bool (IAudioManager::*isActive)() const,
                          void (IAudioManager::*setActive)(bool))
        : ComponentLifecycleHandler<Button>(InitializationTiming::EnableDisable),
          audio(audio),
          isActive(isActive),
          setActive(setActive) {}

private:
    struct Shown {
        Handle<Button> button;
        Subscription click;
    };

    void InitializeComponent(Button& button) override {
        buttons.push_back({&button, button.clicked.Subscribe([this] {
                               (audio.*setActive)(!(audio.*isActive)());
                               for (const Shown& shown : buttons) Refresh(shown.button);
                           })});
        Refresh(&button);
    }
    void TeardownComponent(Button& button) override {
        std::erase_if(buttons, [&](const Shown& shown) { return !shown.button || shown.button == &button; });
    }
    void Refresh(const Handle<Button>& button) {
        if (button) button->SetStatus((audio.*isActive)());
    }

    IAudioManager& audio;
    bool (IAudioManager::*isActive)() const;
    void (IAudioManager::*setActive)(bool);
    std::vector<Shown> buttons;
};
