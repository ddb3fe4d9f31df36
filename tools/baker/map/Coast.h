#pragma once

#include <optional>
#include <string>
#include <vector>

#include "map/MapPlan.h"

// Draws the ground of an island from the corners of its coast: shallow water and surf, a wall of stones below, and a
// meadow whose flowers leave room for the way. Where the way arrives, steps lead up.
std::string DrawCoast(const std::vector<Point>& corners, const std::vector<Point>& way, std::optional<Point> arrival);
