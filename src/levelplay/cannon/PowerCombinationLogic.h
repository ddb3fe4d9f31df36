#pragma once

#include "levelplay/board/ResolveState.h"
#include "levelplay/cannon/GamePowers.h"

// What each combination of cats does to the board, around the tile where their power is let loose. There are fifteen;
// mixed powers are stronger than their parts, and all four together are the strongest.
namespace PowerCombinationLogic {

// Marks all hits and queues all effects at once; they take place in their time. Nothing without a colour.
void DoPower(PowerCombination combination, Tile tile, IHitResolver& resolver);

// The pieces that it would take, also by the paws among them that go off in turn. Nothing happens.
std::vector<Tile> FindHits(PowerCombination combination, Tile tile);

}  // namespace PowerCombinationLogic
