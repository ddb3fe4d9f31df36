#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/CrashReporting.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "runtime/DateHelper.h"
#include "runtime/LocalStorage.h"

struct UncompletedLevelAttemptData {
    bool IsInitialized = false;
    bool LevelAttemptEnded = false;  // none is open
    bool ConsumesNormalLives = false;
    std::string LevelSessionId;
    int LevelHumanNumber = 0;
    DateTime LevelAttemptTimeStamp;  // the time of the first shot
    int LevelAttemptCount = 0;       // with at least one shot, since a level was won

    static void Describe(auto& type) {
        using Data = UncompletedLevelAttemptData;
        type.Json("isInitialized", &Data::IsInitialized).Json("levelAttemptEnded", &Data::LevelAttemptEnded);
        type.Json("consumesNormalLives", &Data::ConsumesNormalLives).Json("levelSessionId", &Data::LevelSessionId);
        type.Json("levelHumanNumber", &Data::LevelHumanNumber)
            .Json("levelAttemptTimeStamp", &Data::LevelAttemptTimeStamp)
            .Json("levelAttemptCount", &Data::LevelAttemptCount);
    }
};

class IUncompletedLevelAttemptsObserver {
public:
    virtual ~IUncompletedLevelAttemptsObserver() = default;
    virtual void HandleUncompletedLevelAttempt(const UncompletedLevelAttemptData& attempt) = 0;
};

// Notices when a player closes the game in the middle of a level. The attempt is stored with its first shot, and if it
// is still open at the next start, the observers are told.
class UncompletedLevelAttempts final {
public:
    UncompletedLevelAttempts(IPlayFlowEvents& playFlows, IApplicationLifeCycleEvents& lifeCycle,
                             std::shared_ptr<ICrashReporter> crashes);

    Event<int> LevelAttemptEnded;  // the count so far
    void Register(std::shared_ptr<IUncompletedLevelAttemptsObserver> observer);
    const UncompletedLevelAttemptData& Data() const { return data; }

private:
    void Follow(ICorePlayFlow& flow);
    void Open(const ILevelAttempt& attempt);
    void Close(bool wasCompleted);
    void BootCompleted();

    LocalStorageJSONObject<UncompletedLevelAttemptData> storage{"UncompletedLevelAttempts", "UncompletedLevelAttempt"};
    UncompletedLevelAttemptData data = storage.Load();
    std::shared_ptr<ICrashReporter> crashes;
    std::vector<std::shared_ptr<IUncompletedLevelAttemptsObserver>> observers;
    bool hasShot = false;
    Subscription playFlowCreated, bootCompleted, movesUsed;
};
