#pragma once

#include <functional>

#include "boot/FlowStack.h"
#include "levels/LevelProxy.h"

class GameView;
class LevelSession;

// Plays the levels of the main map one after another, from the first that isn't won yet. A lost one begins again.
class PlayLevelsFlow final : public IFlow, public std::enable_shared_from_this<PlayLevelsFlow> {
public:
    // It can begin with another level, by the number that players see.
    explicit PlayLevelsFlow(int firstLevel = 0) : firstLevel(firstLevel) {}
    Routine Run() override;
    void OnExit() override {}

    // The first level that isn't won; the last one when all are.
    static LevelProxy NextLevel();

private:
    int firstLevel;
    Routine PlayLevel(LevelProxy level);
    Routine ShowEnd(std::shared_ptr<LevelSession> session);
};
