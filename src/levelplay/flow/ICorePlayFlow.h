// The whole road of a level, from the tap on it to the way back: view before the level, lives, attempts with their
// continues, result, and round again. The types here are what the rest of the game sees of it. A module that takes part
// in every level subscribes to PlayFlowCreated and registers its routines on the hooks of the new flow.
#pragma once

#include <memory>
#include <string>

#include "base/GuardedEvent.h"
#include "boot/FullScreenManager.h"
#include "boot/HookList.h"
#include "levelplay/flow/IPlayLevel.h"
#include "levels/LevelProxy.h"
#include "runtime/FiberRunner.h"

class ICorePlayFlow;
class ILevelAttempt;

// What follows a level. As a number it is the result of the view that asks.
enum class PostLevelPlayedAction : int { Exit = 0, Retry = 1, NextLevel = 2 };

// What is special about a level on its map, for the view before it.
struct LevelMarks {
    bool hasChest = false;                   // the winner gets it
    bool isSlide = false, isLadder = false;  // a lost slide leads back on the map, a won ladder leads far ahead
};

// What the flow that leads into levels tells of them: that of the main map, of a tournament, of a quest. Usually the
// player sees the view before the level, and may try again after a defeat. Whether that costs lives, each flow says.
class IPlayFlowContext {
public:
    virtual ~IPlayFlowContext() = default;
    virtual bool ConsumesNormalLives() const = 0;
    // Whether a lost attempt leads back to the view before the level.
    virtual bool AllowRetries() const { return true; }
    virtual bool SkipLevelStartView() const { return false; }
    virtual Routine ShowVictoryScreenAndChooseAction(std::shared_ptr<ILevelAttempt> attempt,
                                                     EnumeratorResult<PostLevelPlayedAction> action) = 0;
    virtual std::string GetLevelDescriptionForEndUser() const = 0;  // "Level 12"
    virtual LevelMarks Marks() const { return {}; }
};

// One pass from the view before the level to the end of one attempt.
class ILevelSessionRunner {
public:
    virtual ~ILevelSessionRunner() = default;
    virtual const std::string& SessionId() const = 0;
    virtual const LevelProxy& Level() const = 0;
    virtual LevelInformation GetLevelInformation() const = 0;
    virtual std::shared_ptr<LevelStartInfo> StartInfo() const = 0;  // null until the player begins to play
    virtual PostLevelPlayedAction EndAction() const = 0;
    virtual std::shared_ptr<IPlayLevel> GameImplementation() const = 0;
    virtual std::shared_ptr<ICorePlayFlow> PlayFlow() const = 0;
};

// From the first look at the board to its last end, with all continues between.
class ILevelAttempt {
public:
    virtual ~ILevelAttempt() = default;
    virtual std::shared_ptr<ILevelSessionRunner> LevelSession() const = 0;
    virtual const LevelProxy& Level() const = 0;
    virtual std::shared_ptr<IPlayLevel> GameImplementation() const = 0;
    virtual const PlayedLevelResult& Stats() const = 0;  // updated with each continue and at the end
    virtual double SecondsPlayed() const = 0;
    virtual int NumberOfContinuesUsed() const = 0;
    virtual int LevelSeed() const = 0;
    virtual LevelEndState FinalEndState() const = 0;  // Undetermined until then
    virtual bool WasCompletedBefore() const = 0;

    bool Completed() const { return FinalEndState() == LevelEndState::Completed; }
    bool WasCompletedForTheFirstTime() const { return Completed() && !WasCompletedBefore(); }
    bool DidPlayAndFail() const { return Stats().MovesUsed >= 1 && !Completed(); }
};

// Hooks are awaited one after another. Those of the flow's creator come last.
class ICorePlayFlow : public IFiberRunnable, public IFullScreenOwner {
public:
    Event<ILevelSessionRunner&> LevelSessionStarted, LevelSessionEnded;
    Event<> PlayFlowEnded;  // raised when the level's screen has gone
    // Raised when the whole result is certain and its celebration begins. Listeners must make all changes that a
    // victory brings now. The flow's creator hears of it last and stores everything at once, so that a game that is
    // killed keeps all of it or nothing.
    GuardedEvent<std::shared_ptr<ILevelAttempt>> LevelWon;

    HookList<LevelProxy, bool> StartViewInitializedHook;  // and whether it is a retry
    HookList<std::shared_ptr<ILevelAttempt>> LevelStartedHook, LevelContinuedHook, LevelEndedHook;
    BreakableHookList<std::shared_ptr<ILevelAttempt>> ContinueDismissedHook;  // may let the player go on all the same
    HookList<std::shared_ptr<ICorePlayFlow>, PostLevelPlayedAction> ResultsShownHook;
    HookList<std::shared_ptr<ILevelSessionRunner>> UserDismissedOutOfLives;

    virtual const LevelProxy& Level() const = 0;
    virtual std::shared_ptr<IPlayLevel> GameImplementation() const = 0;
    virtual std::shared_ptr<IPlayFlowContext> PlayFlowContext() const = 0;
    virtual Routine EnsureGameScreen() = 0;

    // Both are known when the flow has ended.
    virtual PostLevelPlayedAction FinalPostLevelAction() const = 0;
    virtual std::shared_ptr<ILevelAttempt> FinalLevelAttempt() const = 0;  // null when none was played
    bool CancelledAtFirstBoosterSelection() const { return !FinalLevelAttempt(); }
};

class IPlayFlowFactory {
public:
    virtual ~IPlayFlowFactory() = default;
    virtual std::shared_ptr<ICorePlayFlow> CreateCorePlayFlow(LevelProxy level,
                                                              std::shared_ptr<IPlayFlowContext> context) = 0;
};

class IPlayFlowEvents {
public:
    virtual ~IPlayFlowEvents() = default;
    Event<std::shared_ptr<ICorePlayFlow>> PlayFlowCreated;  // before its creator gets it
};
