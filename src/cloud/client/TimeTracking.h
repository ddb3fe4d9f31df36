// Countdowns with names, which go on while the game is closed.
#pragma once

#include <limits>
#include <memory>
#include <string>
#include <string_view>

#include "base/GuardedEvent.h"

struct TimerData {
    std::string identifier;
    std::int64_t startTimeStamp = 0;  // whole seconds since 1970
    int duration = 0;                 // seconds

    static void Describe(auto& type) {
        type.Json("id", &TimerData::identifier).Json("ts", &TimerData::startTimeStamp).Json("du", &TimerData::duration);
    }
};

class ITimer {
public:
    virtual ~ITimer() = default;
    virtual const TimerData& GetData() const = 0;
    virtual int GetTimePassedInSeconds() const = 0;

    const std::string& GetIdentifier() const { return GetData().identifier; }
    int GetDuration() const { return GetData().duration; }
    std::int64_t GetTimeStarted() const { return GetData().startTimeStamp; }
    int GetTimeLeftInSeconds() const;
    bool HasExpired() const { return GetTimeLeftInSeconds() < 1; }
};

class ITimeTracker {
public:
    virtual ~ITimeTracker() = default;

    // The duration of timers that never end, because only the time that has passed is read.
    static constexpr int endless = std::numeric_limits<int>::max();

    // Raised once for each timer, at most about a second after its end. Timers that ended while the game was closed are
    // reported after boot.
    GuardedEvent<const ITimer&> timerExpired;

    virtual bool HasTimer(std::string_view identifier) const = 0;
    virtual std::shared_ptr<ITimer> GetTimer(std::string_view identifier) const = 0;  // null when there is none
    virtual void AddTimer(std::string identifier, int durationInSeconds) = 0;         // restarts one that is there
    virtual void RemoveTimer(const std::shared_ptr<ITimer>& timer) = 0;

    // Each player of this device has his own countdowns, which go on while another one plays. Endless timers are there
    // for all. Who comes for the first time begins with a copy.
    virtual void SetPlayer(const std::string& mark) = 0;
};
