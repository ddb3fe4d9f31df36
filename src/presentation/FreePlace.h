#pragma once

#include <span>

#include "base/Vectors.h"

// Finds a place for something of this size in the area, as near to `wanted` as possible, where it covers nothing that
// is taken. If there is none, it finds the place where it covers the least.
vec2 FindFreePlace(Rect area, vec2 size, std::span<const Rect> taken, vec2 wanted);
// How much of the taken areas it covers.
float CoveredArea(Rect placed, std::span<const Rect> taken);
