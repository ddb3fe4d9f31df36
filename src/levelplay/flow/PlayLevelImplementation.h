#pragma once

#include <functional>
#include <memory>

#include "levelplay/flow/CannonAimingListener.h"
#include "levelplay/flow/IPlayLevel.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelSession.h"

class IFlow;

// The session that is played or was played last.
class ILevelSessionGetter {
public:
    virtual ~ILevelSessionGetter() = default;
    virtual std::shared_ptr<LevelSession> GetCurrentLevelSession() const = 0;  // null before the first
};
struct CurrentLevelSession final : ILevelSessionGetter {
    std::shared_ptr<LevelSession> GetCurrentLevelSession() const override { return levelSession; }
    std::shared_ptr<LevelSession> levelSession;
};

class ILevelSessionFactory {
public:
    virtual ~ILevelSessionFactory() = default;
    virtual std::shared_ptr<LevelSession> CreateLevelSession(LevelProxy level) const = 0;
};

// Makes the flows that interrupt a level.
class IPlayLevelControllersFactory {
public:
    virtual ~IPlayLevelControllersFactory() = default;
    // Each of these flows ends with the session either playing again or failed.
    virtual std::shared_ptr<IFlow> CreateOutOfMovesFlow(GameView& view, std::shared_ptr<LevelSession> session) = 0;
    virtual std::shared_ptr<IFlow> CreateDeathTriggeredFlow(GameView& view, std::shared_ptr<LevelSession> session) = 0;
    virtual std::shared_ptr<IFlow> CreatePauseFlow(std::shared_ptr<LevelSession> session) = 0;
    // Asks a player who has no lives left what to do. By default nobody is asked: not every game takes lives.
    virtual Routine ShowOutOfLivesView(bool /*isTournament*/, EnumeratorResult<bool> /*didCancel*/) { return {}; }
};

class IPlayLevelImplementation : public IPlayLevel {
public:
    virtual std::shared_ptr<LevelSession> Session() const = 0;
};

// These tell which boosters the player has chosen before the level, and which a run of wins brings.
using BoosterCallback = std::function<std::vector<BoosterInfo>()>;
using StreakCallback = std::function<std::vector<ItemAmount>()>;

// Plays a level of bubbles: makes its session and its screen, and tells how it ended.
class PlayLevelImplementation final : public IPlayLevelImplementation,
                                      public std::enable_shared_from_this<PlayLevelImplementation> {
public:
    PlayLevelImplementation(std::shared_ptr<ILevelSessionFactory> sessions,
                            std::shared_ptr<IPlayLevelControllersFactory> controllers,
                            std::shared_ptr<CurrentLevelSession> current,
                            std::shared_ptr<CannonAimingListener> aimingListener, BoosterCallback chosenBoosters,
                            StreakCallback streakBonus = {})
        : sessions(std::move(sessions)),
          controllers(std::move(controllers)),
          current(std::move(current)),
          aimingListener(std::move(aimingListener)),
          chosenBoosters(std::move(chosenBoosters)),
          streakBonus(std::move(streakBonus)) {}
    ~PlayLevelImplementation() override;

    LevelInformation GetLevelInformation() const override;
    void Initialize(LevelProxy level) override { levelProxy = std::move(level); }
    std::shared_ptr<LevelStartInfo> CreateLevelStartInfo() override;
    std::vector<BoosterInfo> GetBoosterInfo() const override {
        return chosenBoosters ? chosenBoosters() : std::vector<BoosterInfo>();
    }
    Routine ShowOutOfLivesView(EnumeratorResult<bool> didCancel) override;
    void CreateViews(std::shared_ptr<const LevelStartInfo> start) override;
    void DestroyViews() override;
    LevelAttemptInfo StartAttempt() override { return {}; }
    Routine PlayUntilImmediateEndState(EnumeratorResult<LevelEndResult> result) override;
    PlayedLevelResult ConcludeAttemptAndGetStats() override { return GetStats(); }
    PlayedLevelResult GetStats() const override;
    Routine RunContinueFlow(EnumeratorResult<bool> didContinue) override;

    std::shared_ptr<LevelSession> Session() const override { return current->levelSession; }
    GameView* View() const { return gameView.Get(); }

    static LevelEndState GetLevelEndState(LevelSessionState state);

private:
    void Emit(int event) const;
    void PauseClicked();
    Routine PauseAfterTurn(std::shared_ptr<LevelSession> session);
    void ReleaseRequests();

    std::shared_ptr<ILevelSessionFactory> sessions;
    std::shared_ptr<IPlayLevelControllersFactory> controllers;
    std::shared_ptr<CurrentLevelSession> current;
    std::shared_ptr<CannonAimingListener> aimingListener;
    BoosterCallback chosenBoosters;
    StreakCallback streakBonus;
    std::shared_ptr<Fiber> pauseFlowFiber = std::make_shared<Fiber>();
    LevelProxy levelProxy = LevelProxy::Invalid;
    Handle<GameView> gameView;
    bool areRequestsBlocked = false;
    Subscription paused, shotFired, won;
};
