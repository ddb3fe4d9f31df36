#pragma once

#include <memory>
#include <vector>

#include "base/Event.h"
#include "levelplay/board/LogicModule.h"
#include "runtime/Fiber.h"

class SeagullEffect;
class SeagullManager;
class TWPiece;

// Every few levels a seagull crosses the screen once, at a moment that nobody knows. A ball that flies close to it is
// caught, and the bird drops its presents.
class SeagullModule final : public LogicModule {
public:
    void Begin(LevelSession& session) override;
    void End(LevelSession& session) override;

private:
    // A ball in the air, and how to take it out.
    struct Ball {
        TWPiece* piece;
        Callback intercept;
    };
    void StateChanged();
    bool ShouldStartSeagullYet() const;
    Routine WaitForRightMoment();
    Routine LetSeagullFly();
    bool CatchBall(const SeagullEffect& bird);

    LevelSession* session = nullptr;
    std::shared_ptr<SeagullManager> manager;
    std::shared_ptr<Fiber> seagullFiber;
    std::vector<Ball> balls;
    Subscription stateChanged, shotStarted, shotEnded;
};
