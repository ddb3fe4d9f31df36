#pragma once

#include "levelplay/session/LevelSession.h"
#include "map/FlowFactory.h"
#include "map/MainMapFlow.h"

// Tells how it all began, with one real shot in its midst, and leads over the map to the player's place on it. Whoever
// has freed the cat has won the first level of the main map, and whoever skipped the story too.
class StoryFlow final : public Flow {
public:
    explicit StoryFlow(StartServices services) : services(std::move(services)) {}
    Routine Logic() override;

    // The level that is played in it.
    static LevelProxy StoryLevel() { return {"Main", {0}}; }

private:
    void SaveResult(int points) const;

    StartServices services;
};
