#pragma once

#include "levelplay/screen/GameView.h"

// How the level of the story comes, and how its cat is freed. The camera leads: first it sees only the cat.
namespace StoryLevel {

void LookAtKitten(GameView& level);
Routine BubblesRise(Handle<GameView> level);    // around the cat, until the whole board is seen
Routine WaitForRescue(Handle<GameView> level);  // or for any other end
Routine LookAtCaptain(Handle<GameView> level);

}  // namespace StoryLevel
