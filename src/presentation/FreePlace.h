#pragma once

#include <span>

#include "base/Vectors.h"

// Where something of this size covers nothing that is taken, as near to a point as it can be. Where there is no such
// place it covers as little as possible.
vec2 FindFreePlace(Rect area, vec2 size, std::span<const Rect> taken, vec2 wanted);
// How much of the others it covers.
float CoveredArea(Rect placed, std::span<const Rect> taken);
