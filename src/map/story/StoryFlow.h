#pragma once

#include "levelplay/session/LevelSession.h"
#include "map/FlowFactory.h"
#include "map/MainMapFlow.h"

// Tells how it all began, with one real level in the middle, and leads over the map to the player's place on it.
// Freeing the cat wins the first level of the main map, and so does skipping the story.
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
