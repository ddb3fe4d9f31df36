#pragma once

#include "boot/FlowStack.h"
#include "levelplay/flow/PlayLevelImplementation.h"

// Plays the levels of the main map one after another, from the first that isn't won yet. A lost one begins again, and
// after the last one the first.
class PlayLevelsFlow final : public IFlow, public std::enable_shared_from_this<PlayLevelsFlow> {
public:
    // It can begin with another level, by the number that players see.
    explicit PlayLevelsFlow(LevelServices services, int firstLevel = 0);
    Routine Run() override;
    void OnExit() override;

    // The first level that isn't won; the last one when all are.
    static LevelProxy NextLevel();

private:
    Routine PlayLevel(LevelProxy level);
    void SaveResult(const LevelProxy& level) const;
    Routine ShowEnd(LevelProxy level);

    std::shared_ptr<IPlayLevelImplementation> game;
    int firstLevel;
};
