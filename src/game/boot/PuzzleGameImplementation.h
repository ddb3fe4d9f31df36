#pragma once

#include "boot/BuildResults.h"
#include "liveops/features/PuzzleGame.h"

// This game, as live events see it.
std::shared_ptr<PuzzleGame::IPuzzleGame> MakePuzzleGame(const BuildResults& results);
