#pragma once

#include "levelplay/flow/PlayLevelImplementation.h"

// What interrupts a level: the pause, and its end when the last ball is gone or death was set free. Nothing that would
// help to go on is offered yet.
class LevelFlows final : public IPlayLevelControllersFactory {
public:
    std::shared_ptr<IFlow> CreateOutOfMovesFlow(GameView& view, std::shared_ptr<LevelSession> session) override;
    std::shared_ptr<IFlow> CreateDeathTriggeredFlow(GameView& view, std::shared_ptr<LevelSession> session) override;
    std::shared_ptr<IFlow> CreatePauseFlow(std::shared_ptr<LevelSession> session) override;
};
