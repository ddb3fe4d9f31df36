#pragma once

#include "base/Vectors.h"

// Where lines and circles meet. A meeting point is zero when they don't.
namespace Intersect2D {

bool LineSegmentsIntersect(vec2 a0, vec2 a1, vec2 b0, vec2 b1, vec2& point);

// Finds both points where the segment's line crosses the circle, the farther one first, and returns their number. It
// finds none if the farther one lies outside the segment.
int FindLineCircleIntersections(vec2 center, float radius, vec2 p1, vec2 p2, vec2& first, vec2& second);
// Of these points the one nearer to the start.
bool ClosestCircleLineIntersection(vec2 start, vec2 end, vec2 center, float radius, vec2& point);

// Where the centre of a circle that moves is when it touches one that rests.
bool MovingCircleToCircleIntersect(vec2 moving, float movingRadius, vec2 resting, float restingRadius, vec2 move,
                                   vec2& center);

}  // namespace Intersect2D
