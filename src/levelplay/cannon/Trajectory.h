#pragma once

#include <vector>

#include "levelplay/board/GameBoard.h"

class TWPiece;

// The way of a shot over the board: straight on, back from the side walls and from bumpers, up to the first other
// bubble or the top line. Only geometry; it changes nothing.
namespace Trajectory {

// Returns the points where the ball turns, and last the one where it ends. `hitTile` is the tile that it meets there.
// `bounces` has the bumper for each point, or Invalid.
std::vector<vec2> CalculateTrajectoryHits(GameBoard& board, vec2 origin, vec2 direction, Tile& hitTile,
                                          std::vector<Tile>& bounces);

// The nearest piece that a line from a0 to a1 touches.
bool FindTileCollision(GameBoard& board, vec2 a0, vec2 a1, Tile& hitTile, vec2& point, vec2& normal);
bool IntersectWithPiece(const TWPiece& piece, GameBoard& board, vec2 a0, vec2 a1, vec2& normal, vec2& point);
// Moves a point along the direction down to this height.
vec2 ClampToBottom(vec2 position, vec2 direction, float bottom);

}  // namespace Trajectory
