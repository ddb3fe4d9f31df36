#include "presentation/FreePlace.h"

#include <algorithm>
#include <limits>

float CoveredArea(Rect placed, std::span<const Rect> taken) {
    float covered = 0;
    for (const Rect& other : taken) {
        if (!placed.Overlaps(other)) continue;
        covered += (std::min(placed.Right(), other.Right()) - std::max(placed.x, other.x)) *
                   (std::min(placed.Top(), other.Top()) - std::max(placed.y, other.y));
    }
    return covered;
}

vec2 FindFreePlace(Rect area, vec2 size, std::span<const Rect> taken, vec2 wanted) {
    constexpr int steps = 48;
    const vec2 room = glm::max(area.Size() - size, vec2(0)), first = area.Center() - room / 2.0f;
    const vec2 nearest = glm::clamp(wanted, first, first + room);
    vec2 best = nearest;
    float leastCost = std::numeric_limits<float>::max();
    const auto tryAt = [&](vec2 place) {
        const float cost = CoveredArea(Rect::FromCenter(place, size), taken) * 100 + glm::distance(place, wanted);
        if (cost >= leastCost) return;
        leastCost = cost;
        best = place;
    };
    tryAt(nearest);
    for (int column = 0; column <= steps; ++column) {
        for (int row = 0; row <= steps; ++row)
            tryAt(first + room * vec2(static_cast<float>(column), static_cast<float>(row)) / float(steps));
    }
    return best;
}
