#pragma once

#include "base/AnyReference.h"
#include "base/Event.h"

// What happened, as a number. Modules may use codes that have no name here.
struct GameEventType {
    int value = 0;
    constexpr GameEventType(int value = 0) : value(value) {}
    constexpr operator int() const { return value; }

    enum : int {
        SwappedQueue = 1,
        PieceCleared = 2,
        BoosterSelected = 3,
        BoosterUsed = 4,
        MainLevelCompletedFirstTime = 5,
        DailyQuestLevelCompleted = 6,
        BoardReadyForNextMove = 7,
        ShotFired = 8,
        GotPoints = 9,
        SentGateKey = 10,
        SentLife = 11,
        SentTournamentLife = 12,
        ActivatePower = 13,
        ActivateRedPower = 14,
        ActivateGreenPower = 15,
        ActivateBluePower = 16,
        ActivateYellowPower = 17,
        FailedLevelInRow = 18,
        MovesLeftAfterLevel30 = 19,
        TournamentCompleted = 20,
        TotalStarsEarned = 21,
        GotFirstPlaceOnHighscore = 22,
        DeveloperCheated = 23,
        LevelStarted = 24,
        LevelEnded = 25,
        PowerComboUsed = 26,
        LevelWon = 27,  // after all else that is told of the victory
        WatchedAdForReward = 31,
        FreeBeeUsed = 41,
        FreePowerClaimed = 51,
        MapViewWillAppear = 70,
        TournamentEnded = 1000,
        TutorialStarted = 2000,
    };
};

struct GameEvent {
    GameEventType type;
    int value = 1;
    AnyReference context;  // there during the call only
};

// Carries small, frequent facts about play to whoever counts them: achievements, quests, tutorials, analytics.
class IGameEventManager {
public:
    virtual ~IGameEventManager() = default;

    Event<const GameEvent&> onGameEvent;

    virtual void Emit(GameEventType type, AnyReference context = {}, int value = 1) = 0;
};
