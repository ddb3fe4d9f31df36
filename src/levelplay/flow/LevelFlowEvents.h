#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "analytics/ExternalAnalytics.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levelplay/session/LevelEvents.h"
#include "levels/IMainProgression.h"

// The view before a level has opened. What follows until the level has ended, with all its continues, bears one id.
struct LevelSessionCreatedEvent final : BasicMissionEventBase {
    using BasicMissionEventBase::BasicMissionEventBase;
    static void Describe(Description<LevelSessionCreatedEvent>& type);
};

struct MissionStartedEvent final : BasicMissionEvent {
    MissionStartedEvent() = default;
    explicit MissionStartedEvent(const ILevelAttempt& attempt);
    static void Describe(Description<MissionStartedEvent>& type);

    std::optional<int> pregameBoostersUsed, pregameRegularBoostersUsed, pregameUnlimitedBoostersUsed;
    std::optional<int> unlimitedLivesTimeLeft;    // seconds
    std::optional<std::string> boosterInventory;  // as JSON, after the level has begun
};

// The figures of an attempt that ended, or was continued.
struct MissionEndEvent : BasicMissionEvent {
    MissionEndEvent() = default;
    explicit MissionEndEvent(const ILevelAttempt& attempt);
    static void Describe(Description<MissionEndEvent>& type);

    bool freebiePaid = false, freebieVideoWatched = false;
    std::optional<std::string> freebieType;
    int levelGoalPiecesCollected = 0, continuesUsed = 0, ingameBoostersUsed = 0, levelPoints = 0,
        levelSecondsPlayed = 0;
    int movesAddedByContinue = 0, movesAddedByFreebie = 0, movesAddedByGamePiece = 0, movesAddedByInGameBooster = 0,
        movesAddedByPreGameBooster = 0, movesLeft = 0, movesUsed = 0, presentsCollected = 0;
};
struct MissionCompletedEvent final : MissionEndEvent {
    MissionCompletedEvent() = default;
    MissionCompletedEvent(const ILevelAttempt& attempt, const IMainProgression& progression);
    static void Describe(Description<MissionCompletedEvent>& type);

    int levelStars = 0;
    bool firstComplete = false;
    std::optional<int> reachedLevelNumber;
    std::optional<std::string> reachedLevelFilename;
};
struct MissionFailedEvent final : MissionEndEvent {
    using MissionEndEvent::MissionEndEvent;
    static void Describe(Description<MissionFailedEvent>& type);
};
struct MissionAbandonedEvent final : MissionEndEvent {
    using MissionEndEvent::MissionEndEvent;
    static void Describe(Description<MissionAbandonedEvent>& type);
};
struct LevelContinuedEvent final : MissionEndEvent {
    LevelContinuedEvent() = default;
    explicit LevelContinuedEvent(const ILevelAttempt& attempt);
    static void Describe(Description<LevelContinuedEvent>& type);

    int levelGoalsRemaining = 0;
};

// Reports every level from the view before it to its end, and marks all events that are logged meanwhile.
class LevelEventsLogger final {
public:
    LevelEventsLogger(std::shared_ptr<IAnalytics> analytics, IPlayFlowEvents& playFlows,
                      std::shared_ptr<IMainProgression> progression, std::shared_ptr<IExternalAnalytics> external);

private:
    void Follow(ICorePlayFlow& flow);

    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IExternalAnalytics> external;
    std::shared_ptr<std::string> currentSessionId = std::make_shared<std::string>();
    std::shared_ptr<std::optional<int>> currentSeed = std::make_shared<std::optional<int>>();
    Subscription playFlowCreated;
};
