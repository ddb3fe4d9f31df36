#pragma once

#include <functional>
#include <memory>

#include "levelplay/flow/CannonAimingListener.h"
#include "levelplay/flow/IPlayLevel.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelSession.h"

class IFlow;

// The session that is played or was played last.
struct CurrentLevelSession {
    std::shared_ptr<LevelSession> levelSession;
};

// Makes the flows that interrupt a level.
class IPlayLevelControllersFactory {
public:
    virtual ~IPlayLevelControllersFactory() = default;
    // They leave the session in play again, or failed.
    virtual std::shared_ptr<IFlow> CreateOutOfMovesFlow(GameView& view, std::shared_ptr<LevelSession> session) = 0;
    virtual std::shared_ptr<IFlow> CreateDeathTriggeredFlow(GameView& view, std::shared_ptr<LevelSession> session) = 0;
    virtual std::shared_ptr<IFlow> CreatePauseFlow(std::shared_ptr<LevelSession> session) = 0;
};

// Plays a level of bubbles: makes its session and its screen, and tells how it ended.
class PlayLevelImplementation final : public IPlayLevel, public std::enable_shared_from_this<PlayLevelImplementation> {
public:
    PlayLevelImplementation(std::function<std::shared_ptr<LevelSession>(LevelProxy)> createSession,
                            std::shared_ptr<IPlayLevelControllersFactory> controllers,
                            std::shared_ptr<CurrentLevelSession> current,
                            std::shared_ptr<CannonAimingListener> aimingListener)
        : createSession(std::move(createSession)),
          controllers(std::move(controllers)),
          current(std::move(current)),
          aimingListener(std::move(aimingListener)) {}
    ~PlayLevelImplementation() override;

    LevelInformation GetLevelInformation() const override;
    void Initialize(LevelProxy level) override { levelProxy = std::move(level); }
    void CreateViews(const LevelStartInfo& start) override;
    void DestroyViews() override;
    LevelAttemptInfo StartAttempt() override { return {}; }
    Routine PlayUntilImmediateEndState(EnumeratorResult<LevelEndResult> result) override;
    PlayedLevelResult ConcludeAttemptAndGetStats() override { return GetStats(); }
    PlayedLevelResult GetStats() const override;
    Routine RunContinueFlow(EnumeratorResult<bool> didContinue) override;

    std::shared_ptr<LevelSession> Session() const { return current->levelSession; }
    GameView* View() const { return gameView.Get(); }

    static LevelEndState GetLevelEndState(LevelSessionState state);

private:
    void Emit(int event) const;
    void PauseClicked();
    void ReleaseRequests();

    std::function<std::shared_ptr<LevelSession>(LevelProxy)> createSession;
    std::shared_ptr<IPlayLevelControllersFactory> controllers;
    std::shared_ptr<CurrentLevelSession> current;
    std::shared_ptr<CannonAimingListener> aimingListener;
    std::shared_ptr<Fiber> pauseFlowFiber = std::make_shared<Fiber>();
    LevelProxy levelProxy = LevelProxy::Invalid;
    Handle<GameView> gameView;
    bool areRequestsBlocked = false;
    Subscription paused, shotFired;
};
