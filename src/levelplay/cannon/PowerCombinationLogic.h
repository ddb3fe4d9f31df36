#pragma once

#include "levelplay/board/ResolveState.h"
#include "levelplay/cannon/GamePowers.h"

// What each combination of cats does to the board, around the tile where their power is let loose. There are fifteen;
// mixed powers are stronger than their parts, and all four together are the strongest.
namespace PowerCombinationLogic {

// Lets the power loose around the tile: marks all hits and queues all effects, each with its delay. Does nothing for a
// combination without colours.
void DoPower(PowerCombination combination, Tile tile, IHitResolver& resolver);

// The tiles whose pieces the power would clear, including those that other power pieces among them would clear in turn.
// Nothing is changed.
std::vector<Tile> FindHits(PowerCombination combination, Tile tile);

}  // namespace PowerCombinationLogic
