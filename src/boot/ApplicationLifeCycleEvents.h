#pragma once

#include "base/Event.h"

// Tells modules that boot has completed, and that the application came back to the foreground. The latter is held back
// until the game is built.
class IApplicationLifeCycleEvents {
public:
    virtual ~IApplicationLifeCycleEvents() = default;
    Event<> applicationWillEnterForeground;
    Event<> bootCompleted;
    virtual void BootWasCompleted() = 0;
};

class ApplicationLifeCycleEvents final : public IApplicationLifeCycleEvents {
public:
    // Follows the event that the device raises on each return.
    explicit ApplicationLifeCycleEvents(Event<>& resumed) {
        subscription = resumed.Subscribe([this] {
            if (hasBooted) applicationWillEnterForeground.Raise();
        });
    }
    void BootWasCompleted() override {
        hasBooted = true;
        bootCompleted.Raise();
    }

private:
    bool hasBooted = false;
    Subscription subscription;
};
