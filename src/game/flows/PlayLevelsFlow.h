#pragma once

#include "map/MainLevelFlow.h"

// Plays the levels of the main map one after another, without the map, views before them, and lives: for authors,
// tests and benchmarks. A level that was lost or left begins again.
class PlayLevelsFlow final : public IFlow, public std::enable_shared_from_this<PlayLevelsFlow> {
public:
    // It begins with a level by the number that players see.
    PlayLevelsFlow(MainLevelServices services, int firstLevel);
    Routine Run() override;

private:
    MainLevelServices services;
    int index;
};
