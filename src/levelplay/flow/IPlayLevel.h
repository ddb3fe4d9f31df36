#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "inventory/InventoryItem.h"
#include "levelplay/session/BoosterInfo.h"
#include "levels/LevelProxy.h"
#include "runtime/Routine.h"

// How an attempt at a level ended, for the rest of the game.
enum class LevelEndState : int { Undetermined = 0, Completed = 1, Failed = 2, Abandoned = 3 };

struct LevelEndResult {
    LevelEndState state = LevelEndState::Undetermined;
    bool unableToContinue = false;
};

struct LevelInformation {
    bool IsTutorial = false;
    std::string LevelType;
    int TotalGoalPieces = 0;
};

struct LevelAttemptInfo {
    int LevelSeed = 0;
};

struct BoosterAmount {
    std::string Id;
    int Count = 0;
};

// What the player decided before the level began. The view that asks and the level that begins share one.
struct LevelStartInfo {
    std::vector<BoosterInfo> SelectedRegularPregameBoosters, SelectedUnlimitedPregameBoosters;
    std::vector<BoosterAmount> BoosterInventory;
    // The boosters that a run of wins brings into the level. They are fixed here, so a streak that runs out while the
    // player still chooses takes nothing away that he was shown.
    std::vector<ItemAmount> StreakBonus;
    bool DidStart = false;
    int UnlimitedLivesTimeLeft = 0;  // seconds
};

// The figures of an attempt, for results, quests and reports.
struct PlayedLevelResult {
    int Score = 0, Stars = 0, IngameBoostersUsed = 0, PresentsCollected = 0;
    bool FreebiePaid = false, FreebieVideoWatched = false;
    std::string FreebieType;
    int MovesAddedByContinue = 0, MovesAddedByFreebie = 0, MovesAddedByGamePiece = 0, MovesAddedByInGameBooster = 0,
        MovesAddedByPreGameBooster = 0;
    int MovesLeftBeforeAftermath = 0, MovesUsed = 0, GoalPiecesCollected = 0, Shuffles = 0;
    std::string LevelGuid;
    std::map<std::string, int> GoalAmountsLeft;
    LevelEndState EndState = LevelEndState::Undetermined;
};

// The game inside a level, as those who lead into levels and out of them see it. First Initialize; then, as often as
// the level is begun, CreateLevelStartInfo and CreateViews, StartAttempt and PlayUntilImmediateEndState; while that
// ends with Failed, RunContinueFlow may lead back into play.
class IPlayLevel {
public:
    virtual ~IPlayLevel() = default;

    Event<int> MovesUsed;  // after each shot, how many so far
    Event<> Won;           // the result is certain, and still to be celebrated

    virtual LevelInformation GetLevelInformation() const = 0;
    virtual void Initialize(LevelProxy level) = 0;
    virtual std::shared_ptr<LevelStartInfo> CreateLevelStartInfo() = 0;
    virtual std::vector<BoosterInfo> GetBoosterInfo() const = 0;  // chosen before the level
    virtual Routine ShowOutOfLivesView(EnumeratorResult<bool> didCancel) = 0;
    virtual void CreateViews(std::shared_ptr<const LevelStartInfo> start) = 0;
    virtual void DestroyViews() = 0;
    virtual LevelAttemptInfo StartAttempt() = 0;
    virtual Routine PlayUntilImmediateEndState(EnumeratorResult<LevelEndResult> result) = 0;
    virtual PlayedLevelResult ConcludeAttemptAndGetStats() = 0;
    virtual PlayedLevelResult GetStats() const = 0;  // for a won level with all that it still pays out
    virtual Routine RunContinueFlow(EnumeratorResult<bool> didContinue) = 0;
};
