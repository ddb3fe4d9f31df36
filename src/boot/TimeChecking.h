// The game's clock, and a guard for testers who move the clock of their device.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Event.h"
#include "engine/scene/Component.h"
#include "runtime/DateHelper.h"

// Compares the device's clock with the time that the backend tells.
class TimeChecker {
public:
    static constexpr int offsetToShowWarning = 60000;  // milliseconds

    explicit TimeChecker(std::shared_ptr<IVantrelDateTime> clock) : clock(std::move(clock)) {}
    void ServerTimeReceived(std::int64_t unixSeconds);

    Event<int> offsetDetected;  // milliseconds, above 0 when the device is ahead; again with each answer while it lasts
    Event<> offsetStopped;

private:
    std::shared_ptr<IVantrelDateTime> clock;
    int offset = 0;
};

std::string FormatClockOffset(int milliseconds);  // "-5 m"

// Shows a tester how far the clock was off when the checker noticed it, until it is right again.
class SimpleTimeTravelView final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    void Follow(TimeChecker& checker);

protected:
    void Gui() override;

private:
    std::optional<int> offset;
    Subscription detected, stopped;
};
