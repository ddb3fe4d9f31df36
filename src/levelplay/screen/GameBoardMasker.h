#pragma once

#include <vector>

#include "levelplay/board/GameBoard.h"

// Darkens the level but for what a lesson is about. The holes stay where they were made until the end.
namespace GameBoardMasker {

void Begin(const GameBoard& board);
void HighlightTiles(const std::vector<int>& tiles, GameBoard& board);
void HighlightTarget(Tile tile);
void HighlightShooter();
void HighlightPos(vec3 place, float size);  // in the world
void End();

}  // namespace GameBoardMasker
