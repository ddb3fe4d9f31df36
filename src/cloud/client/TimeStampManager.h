#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/Event.h"
#include "runtime/DateHelper.h"
#include "runtime/Fiber.h"
#include "runtime/LocalStorage.h"
#include "runtime/Singleton.h"

// What a TimeStampManager stores.
struct TimeStampState {
    struct TimeStamp {
        std::string start;  // local time
        int duration = 0;   // seconds
        bool isDone = false;
        double inGameSeconds = 0;
        bool shouldBeRemoved = false;  // with the next pass; never stored

        static void Describe(auto& type) {
            type.Json("ts", &TimeStamp::start)
                .Json("du", &TimeStamp::duration)
                .Json("do", &TimeStamp::isDone)
                .Json("sp", &TimeStamp::inGameSeconds);
        }
        void SetStart(DateTime date) { start = date.ToLocal().Format(format); }
        std::optional<DateTime> Start() const;  // in UTC

    private:
        static constexpr std::string_view format = "yyyy-MM-dd HH:mm:ss";
    };
    std::map<std::string, TimeStamp> timeStamps;

    static void Describe(auto& type) { type.Json("timeStamps", &TimeStampState::timeStamps); }
    static LocalStorageJSONObject<TimeStampState> Storage() { return {"PersistedTimeStampManager", ""}; }
};

// Countdowns with names as older versions of the game keep them. They end by the device's clock, or once the game has
// run that long if the clock was set back. A game that has an ITimeTracker uses that one instead: it takes over
// whatever is stored here.
class TimeStampManager final : public SingleInstance<TimeStampManager> {
public:
    explicit TimeStampManager(std::shared_ptr<IVantrelDateTime> clock);
    ~TimeStampManager() { fiber->Terminate(); }

    Event<const std::string&> timeDone;  // the name; the stamp can still be asked then

    void CreateTimeStamp(const std::string& name, int durationInSeconds);  // restarts one that is there
    void RemoveTimeStampIfItExist(const std::string& name);                // within half a second
    bool TimeStampExist(const std::string& name) const { return state.timeStamps.contains(name); }

    // 0 when there is no such stamp.
    int GetTimePassedInSeconds(const std::string& name) const;
    int GetTimeDuration(const std::string& name) const;
    int GetTimeLeftInSeconds(const std::string& name) const;

    void PerformSaveIfNeeded();  // when the game is paused: the time it ran is only stored here

private:
    Routine Watch();
    void Pass(double secondsSinceLast);
    int SecondsPassed(const TimeStampState::TimeStamp& stamp) const;
    int SecondsLeft(const TimeStampState::TimeStamp& stamp) const;
    void Save();

    std::shared_ptr<IVantrelDateTime> clock;
    LocalStorageJSONObject<TimeStampState> storage = TimeStampState::Storage();
    TimeStampState state;
    bool needsSave = false;
    std::shared_ptr<Fiber> fiber;
};
