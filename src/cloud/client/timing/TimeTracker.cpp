#include <algorithm>
#include <map>
#include <ranges>

#include "boot/BuilderOf.h"
#include "cloud/client/TimeStampManager.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "runtime/Fiber.h"
#include "runtime/LocalStorage.h"

namespace {

struct PersistedTimersData {
    std::vector<TimerData> timers;
    std::string player;
    std::map<std::string, std::vector<TimerData>> others;  // by their marks
    static void Describe(auto& type) {
        type.Json("timers", &PersistedTimersData::timers).Json("player", &PersistedTimersData::player);
        type.Json("others", &PersistedTimersData::others);
    }
};

std::int64_t ToUnixSeconds(DateTime date) { return static_cast<std::int64_t>(date.ToUnixSeconds()); }

// The time by which timers run. It begins with the device's date and goes on by itself, so that changing the date
// neither ends nor prolongs a timer.
class TimersClock {
public:
    explicit TimersClock(std::shared_ptr<IVantrelDateTime> clock) : clock(std::move(clock)) { FollowDate(); }

    std::int64_t Now() const { return clock->SecondsPassed() + offset; }
    // Gives by how many seconds the device's date was set since the last call. Small differences are ignored: they come
    // from rounding, or from a clock that is synchronized.
    std::int64_t FollowDate() {
        constexpr std::int64_t tolerance = 2;
        const std::int64_t jump = ToUnixSeconds(clock->UtcNow()) - Now();
        if (std::abs(jump) <= tolerance) return 0;
        offset += jump;
        return jump;
    }

private:
    std::shared_ptr<IVantrelDateTime> clock;
    std::int64_t offset = 0;
};

class Timer final : public ITimer {
public:
    Timer(TimerData data, std::shared_ptr<const TimersClock> clock) : data(std::move(data)), clock(std::move(clock)) {}

    const TimerData& GetData() const override { return data; }
    int GetTimePassedInSeconds() const override {
        return static_cast<int>(std::clamp<std::int64_t>(clock->Now() - data.startTimeStamp, 0, INT32_MAX));
    }

    void Shift(std::int64_t seconds) { data.startTimeStamp += seconds; }
    // When the device's clock was set back while the game was closed, the timer would last too long. It starts anew
    // instead.
    bool Calibrate() { return PutRight(data.startTimeStamp, clock->Now()); }

private:
    TimerData data;
    std::shared_ptr<const TimersClock> clock;
};

class TimeTracker final : public ITimeTracker {
public:
    explicit TimeTracker(std::shared_ptr<IVantrelDateTime> given)
        : clock(std::make_shared<TimersClock>(std::move(given))) {
        for (TimerData& data : kept.timers) Add(std::move(data));
        TakeOverLegacyTimers();
        if (std::ranges::count_if(timers, [](const auto& timer) { return timer->Calibrate(); }) > 0) Save();
    }

    bool HasTimer(std::string_view identifier) const override { return Find(identifier) != timers.end(); }
    std::shared_ptr<ITimer> GetTimer(std::string_view identifier) const override {
        const auto found = Find(identifier);
        return found == timers.end() ? nullptr : *found;
    }
    void AddTimer(std::string identifier, int duration) override {
        if (const auto old = Find(identifier); old != timers.end()) timers.erase(old);
        Add({std::move(identifier), clock->Now(), duration});
        Save();
    }
    void RemoveTimer(const std::shared_ptr<ITimer>& timer) override {
        if (std::erase(timers, timer) > 0) Save();
    }
    void SetPlayer(const std::string& mark) override {
        if (mark.empty() || mark == kept.player) return;
        if (!kept.player.empty()) {
            const auto isCountdown = [](const auto& timer) { return timer->GetDuration() != endless; };
            auto& left = kept.others[kept.player] = {};
            for (const auto& timer : timers | std::views::filter(isCountdown)) left.push_back(timer->GetData());
            if (const auto own = kept.others.extract(mark)) {
                std::erase_if(timers, isCountdown);
                for (TimerData& data : own.mapped()) Add(std::move(data)), timers.back()->Calibrate();
            }
        }
        kept.player = mark;
        Save();
    }

    // Timers that ended while the game was closed are reported in the first frame: by then everybody listens.
    static Routine Watch(std::shared_ptr<TimeTracker> tracker) {
        for (std::int64_t lastPass = 0;;) {
            co_yield NextFrame{};
            const std::int64_t now = tracker->clock->Now();
            if (std::exchange(lastPass, now) == now) continue;
            tracker->FollowDate();
            tracker->ReportExpired();
        }
    }

private:
    using Timers = std::vector<std::shared_ptr<Timer>>;

    Timers::const_iterator Find(std::string_view identifier) const {
        return std::ranges::find(timers, identifier, &ITimer::GetIdentifier);
    }
    void Add(TimerData data) { timers.push_back(std::make_shared<Timer>(std::move(data), clock)); }

    // Moves the timers along when the date was changed, since the next start reads them by the date.
    void FollowDate() {
        const std::int64_t jump = clock->FollowDate();
        if (jump == 0) return;
        for (const auto& timer : timers) timer->Shift(jump);
        for (auto& [player, left] : kept.others)
            for (TimerData& data : left) data.startTimeStamp += jump;
        Save();
    }

    void Save() {
        kept.timers.clear();
        for (const auto& timer : timers) kept.timers.push_back(timer->GetData());
        storage.Save(kept);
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

    // A listener may start a new timer with the name of one that has expired. The new one must stay.
    void ReportExpired() {
        Timers expired = timers;
        std::erase_if(expired, [](const auto& timer) { return !timer->HasExpired(); });
        if (expired.empty()) return;
        for (const auto& timer : expired) timerExpired.Raise(*timer);
        std::erase_if(timers, [&](const auto& timer) { return std::ranges::find(expired, timer) != expired.end(); });
        Save();
    }

    std::shared_ptr<TimersClock> clock;
    Timers timers;
    LocalStorageJSONObject<PersistedTimersData> storage{"Timing", "Timers"};
    PersistedTimersData kept = storage.Load();
};

}  // namespace

int ITimer::GetTimeLeftInSeconds() const {
    const int duration = std::max(GetDuration(), 0);
    return std::clamp(duration - GetTimePassedInSeconds(), 0, duration);
}

TimeTrackingSystem TimeTrackingSystemBuilder::Build(std::shared_ptr<IVantrelDateTime> clock) {
    const auto& [lifeCycle] = needed;
    const auto tracker = std::make_shared<TimeTracker>(std::move(clock));
    lifeCycle->bootCompleted.SubscribeForever([tracker] { Fiber::Run(TimeTracker::Watch(tracker)); });
    return {tracker};
}
template BuilderInfo BuilderOf<TimeTrackingSystemBuilder>();
