#include "cloud/client/TimeStampManager.h"

#include <algorithm>

std::optional<DateTime> TimeStampState::TimeStamp::Start() const {
    const auto date = DateTime::Parse(start, format, DateTime::Kind::Local);
    return date ? std::optional(date->ToUtc()) : std::nullopt;
}

TimeStampManager::TimeStampManager(std::shared_ptr<IVantrelDateTime> clock)
    : clock(std::move(clock)), state(storage.Load()) {
    // Timers that were done have been reported before the game ended.
    std::erase_if(state.timeStamps, [](const auto& entry) { return entry.second.isDone; });
    fiber = Fiber::Run(Watch());
}

void TimeStampManager::CreateTimeStamp(const std::string& name, int durationInSeconds) {
    TimeStampState::TimeStamp& stamp = state.timeStamps[name] = {};
    stamp.SetStart(clock->UtcNow());
    stamp.duration = durationInSeconds;
    Save();
}

void TimeStampManager::RemoveTimeStampIfItExist(const std::string& name) {
    const auto found = state.timeStamps.find(name);
    if (found != state.timeStamps.end()) found->second.shouldBeRemoved = true;
}

int TimeStampManager::GetTimePassedInSeconds(const std::string& name) const {
    const auto found = state.timeStamps.find(name);
    return found == state.timeStamps.end() ? 0 : SecondsPassed(found->second);
}

int TimeStampManager::GetTimeDuration(const std::string& name) const {
    const auto found = state.timeStamps.find(name);
    return found == state.timeStamps.end() ? 0 : found->second.duration;
}

int TimeStampManager::GetTimeLeftInSeconds(const std::string& name) const {
    const auto found = state.timeStamps.find(name);
    return found == state.timeStamps.end() ? 0 : SecondsLeft(found->second);
}

void TimeStampManager::PerformSaveIfNeeded() {
    if (needsSave) Save();
}

Routine TimeStampManager::Watch() {
    for (DateTime last = clock->UtcNow();;) {
        co_yield Wait{0.5f};
        const DateTime now = clock->UtcNow();
        const TimeSpan passed = now - std::exchange(last, now);
        Pass(std::max(passed.TotalSeconds(), 0.0));
    }
}

void TimeStampManager::Pass(double secondsSinceLast) {
    if (std::erase_if(state.timeStamps, [](const auto& entry) { return entry.second.shouldBeRemoved; }) > 0) Save();
    std::vector<std::string> done;
    for (auto& [name, stamp] : state.timeStamps) {
        stamp.inGameSeconds += secondsSinceLast;
        needsSave = true;
        if (SecondsLeft(stamp) >= 1) continue;
        stamp.isDone = stamp.shouldBeRemoved = true;
        done.push_back(name);
    }
    for (const std::string& name : done) timeDone.Raise(name);
}

int TimeStampManager::SecondsPassed(const TimeStampState::TimeStamp& stamp) const {
    const auto start = stamp.Start();
    const double onTheClock = start ? (clock->UtcNow() - *start).TotalSeconds() : 0;
    return static_cast<int>(std::clamp<double>(std::max(onTheClock, stamp.inGameSeconds), 0, INT32_MAX));
}

int TimeStampManager::SecondsLeft(const TimeStampState::TimeStamp& stamp) const {
    return std::max(stamp.duration - SecondsPassed(stamp), 0);
}

// Leaves out the timers that are about to be removed, so that they don't come back after a restart.
void TimeStampManager::Save() {
    TimeStampState kept = state;
    std::erase_if(kept.timeStamps, [](const auto& entry) { return entry.second.shouldBeRemoved; });
    storage.Save(kept);
    needsSave = false;
}
