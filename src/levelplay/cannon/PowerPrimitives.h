#pragma once

#include <string>

#include "levelplay/board/ResolveState.h"
#include "levelplay/board/TopologyHelper.h"

// What the powers of the cats are made of. Each has the tiles of a shape hit, every one in its time, and shows why: a
// mouse runs along the row, a ladybird climbs the column. All times are seconds after the hit that let the power loose.
namespace PowerPrimitives {

// Hits a shape in waves around the origin, which needn't be part of it, with the same effect on every tile.
void DoPower(Tile origin, IHitResolver& resolver, const TopologyHelper& shape, const std::string& effect, float delay,
             float effectDelay);
void DoExplosion(Tile origin, IHitResolver& resolver, int radius);                                              // red
void DoFrogLine(Tile origin, IHitResolver& resolver, int height, int distance);                                 // green
void DoLadyBirdColumn(Tile origin, IHitResolver& resolver, int width, int height, bool hitTiles, float delay);  // blue
void DoNinjaStarCircle(Tile origin, IHitResolver& resolver, int radius);  // yellow
void DoFinalPower(Tile origin, IHitResolver& resolver, int height);       // all of them

// The bees are only a picture, and hit nothing.
void DoBees(const TopologyHelper& shape);
void QueueEffect(IHitResolver& resolver, const std::string& effect, Tile tile, float delay);

// ---- When they arrive

// The time that something takes for a distance when it starts at this speed and accelerates evenly.
float CalculateTime(float startSpeed, float acceleration, float distance);

// The mouse starts to the left, turns at the edge of the board, and crosses it to the right.
struct MouseRun {
    static constexpr float delayBeforeMovement = 1.2f, startSpeed = 100, acceleration = 1000, leftEdge = -300,
                           rightEdge = 500;
    static float CalculateTimeToReachPosition(float startX, float endX);
};
// The ladybird climbs from the origin.
struct LadyBirdFlight {
    static constexpr float delayBeforeMovement = 0.6f, startSpeed = 100, acceleration = 1000;
    static float CalculateTimeToReachPosition(float startY, float endY);
};

}  // namespace PowerPrimitives
