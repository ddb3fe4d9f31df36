#pragma once

#include "levelplay/screen/GameView.h"

// How the level of the story comes, and how its cat is freed. The camera leads: first it sees only the cat.
namespace StoryLevel {

void LookAtKitten(GameView& level);
Routine BubblesRise(Handle<GameView> level);    // shows the bubbles around the cat first, and then the whole board
Routine WaitForRescue(Handle<GameView> level);  // also ends when the level ends in another way
Routine LookAtCaptain(Handle<GameView> level);

}  // namespace StoryLevel
