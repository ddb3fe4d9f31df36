#include <algorithm>

#include "boot/BuilderOf.h"
#include "cloud/client/TimeStampManager.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "runtime/Fiber.h"
#include "runtime/LocalStorage.h"

namespace {

struct PersistedTimersData {
    std::vector<TimerData> timers;
    static void Describe(auto& type) { type.Json("timers", &PersistedTimersData::timers); }
};

std::int64_t ToUnixSeconds(DateTime date) { return static_cast<std::int64_t>(date.ToUnixSeconds()); }

class Timer final : public ITimer {
public:
    Timer(TimerData data, std::shared_ptr<IVantrelDateTime> clock) : data(std::move(data)), clock(std::move(clock)) {}

    const TimerData& GetData() const override { return data; }
    int GetTimePassedInSeconds() const override {
        return static_cast<int>(std::clamp<std::int64_t>(Now() - data.startTimeStamp, 0, INT32_MAX));
    }

    // A clock that was set back would make it last longer than it should: it begins again instead.
    void Shift(std::int64_t seconds) { data.startTimeStamp += seconds; }
    bool Calibrate() { return PutRight(data.startTimeStamp, Now()); }

private:
    std::int64_t Now() const { return ToUnixSeconds(clock->UtcNow()); }

    TimerData data;
    std::shared_ptr<IVantrelDateTime> clock;
};

class TimeTracker final : public ITimeTracker {
public:
    explicit TimeTracker(std::shared_ptr<IVantrelDateTime> clock) : clock(std::move(clock)) {
        for (TimerData& data : storage.Load().timers) Add(std::move(data));
        TakeOverLegacyTimers();
        Calibrate();
    }

    bool HasTimer(std::string_view identifier) const override { return Find(identifier) != timers.end(); }
    std::shared_ptr<ITimer> GetTimer(std::string_view identifier) const override {
        const auto found = Find(identifier);
        return found == timers.end() ? nullptr : *found;
    }
    void AddTimer(std::string identifier, int duration) override {
        if (const auto old = Find(identifier); old != timers.end()) timers.erase(old);
        Add({std::move(identifier), Now(), duration});
        Save();
    }
    void RemoveTimer(const std::shared_ptr<ITimer>& timer) override {
        if (std::erase(timers, timer) > 0) Save();
    }

    // Whoever sets the clock while the game is open changes the date alone: the timers come along.
    void FollowClock() {
        const std::int64_t ahead = Now() - clock->SecondsPassed(), jump = ahead - std::exchange(aheadBefore, ahead);
        if (std::abs(jump) <= 2) return;
        for (const auto& timer : timers) timer->Shift(jump);
        Save();
    }
    void Calibrate() {
        FollowClock();
        const auto changed = std::ranges::count_if(timers, [](const auto& timer) { return timer->Calibrate(); });
        if (changed > 0) Save();
    }

    // What ended while the game was closed is told in the first frame: by then everybody listens.
    static Routine Watch(std::shared_ptr<TimeTracker> tracker) {
        for (std::int64_t lastPass = 0;;) {
            co_yield NextFrame{};
            const std::int64_t now = tracker->Now();
            if (now == lastPass) continue;
            tracker->FollowClock();
            if (now < lastPass) tracker->Calibrate();  // set back while the game runs: it goes on from there
            tracker->ReportExpired();
            lastPass = now;
        }
    }

private:
    using Timers = std::vector<std::shared_ptr<Timer>>;

    std::int64_t Now() const { return ToUnixSeconds(clock->UtcNow()); }
    Timers::const_iterator Find(std::string_view identifier) const {
        return std::ranges::find(timers, identifier, &ITimer::GetIdentifier);
    }
    void Add(TimerData data) { timers.push_back(std::make_shared<Timer>(std::move(data), clock)); }

    void Save() {
        PersistedTimersData data;
        for (const auto& timer : timers) data.timers.push_back(timer->GetData());
        storage.Save(data);
    }

    // What an older version of the game left behind.
    void TakeOverLegacyTimers() {
        auto legacy = TimeStampState::Storage();
        const auto found = legacy.Load().timeStamps;
        if (found.empty()) return;
        for (const auto& [name, old] : found) {
            const auto start = old.Start();
            if (start && !HasTimer(name)) Add({name, ToUnixSeconds(*start), old.duration});
        }
        Save();
        legacy.Save({});
    }

    // A listener may start a timer of the same name: that is another one, and stays.
    void ReportExpired() {
        Timers expired = timers;
        std::erase_if(expired, [](const auto& timer) { return !timer->HasExpired(); });
        if (expired.empty()) return;
        for (const auto& timer : expired) timerExpired.Raise(*timer);
        std::erase_if(timers, [&](const auto& timer) { return std::ranges::find(expired, timer) != expired.end(); });
        Save();
    }

    std::shared_ptr<IVantrelDateTime> clock;
    std::int64_t aheadBefore = Now() - clock->SecondsPassed();
    Timers timers;
    LocalStorageJSONObject<PersistedTimersData> storage{"Timing", "Timers"};
};

}  // namespace

int ITimer::GetTimeLeftInSeconds() const {
    const int duration = std::max(GetDuration(), 0);
    return std::clamp(duration - GetTimePassedInSeconds(), 0, duration);
}

TimeTrackingSystem TimeTrackingSystemBuilder::Build(std::shared_ptr<IVantrelDateTime> clock) {
    const auto& [lifeCycle] = needed;
    const auto tracker = std::make_shared<TimeTracker>(std::move(clock));
    lifeCycle->bootCompleted.SubscribeForever([tracker] {
        tracker->Calibrate();
        Fiber::Run(TimeTracker::Watch(tracker));
    });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([tracker] { tracker->Calibrate(); });
    return {tracker};
}
template BuilderInfo BuilderOf<TimeTrackingSystemBuilder>();
