#include "levels/BubbleTopology.h"

#include <cmath>

#include <fmt/format.h>

namespace {

constexpr std::array<Direction, 6> directions{BubbleTopology::Right,    BubbleTopology::RightUp,
                                              BubbleTopology::LeftUp,   BubbleTopology::Left,
                                              BubbleTopology::LeftDown, BubbleTopology::RightDown};

}  // namespace

std::string Coord::ToString() const { return fmt::format("[{},{}]", x, y); }

BubbleTopology BubbleTopology::CreateFromTotal(int numX, int total, float tileRadius) {
    BubbleTopology grid(numX, 0, tileRadius);
    grid.NumY = grid.GetCoordFromIndex(total - 1).y + 1;
    return grid;
}

int BubbleTopology::GetIndexFromCoord(Coord coord) const {
    return coord.x + NumX * (coord.y % 2) + coord.y / 2 * NumTilesInTwoRows();
}

Coord BubbleTopology::GetCoordFromIndex(int index) const {
    const int pair = index / NumTilesInTwoRows(), rest = index - pair * NumTilesInTwoRows();
    return rest < NumX ? Coord{rest, 2 * pair} : Coord{rest - NumX, 2 * pair + 1};
}

// Gives the neighbour of a tile in one direction. In each direction the index changes by the same amount everywhere.
// Only tiles at the ends of rows lack some neighbours: three in the longer rows, and just the next tile in the shorter
// ones.
int BubbleTopology::Step(int index, int placeInTwoRows, int direction) const {
    const bool isLeftEnd = placeInTwoRows == 0, isRightEnd = placeInTwoRows == NumX - 1;
    switch (direction) {
        case 0:
            return isRightEnd || placeInTwoRows == NumTilesInTwoRows() - 1 ? -1 : index + 1;
        case 1:
            return isRightEnd ? -1 : index - NumX + 1;
        case 2:
            return isLeftEnd ? -1 : index - NumX;
        case 3:
            return isLeftEnd || placeInTwoRows == NumX ? -1 : index - 1;
        case 4:
            return isLeftEnd ? -1 : index + NumX - 1;
        default:
            return isRightEnd ? -1 : index + NumX;
    }
}

int BubbleTopology::GetNeighbourIndex(int index, Direction direction) const {
    const int neighbour = Step(index, index % NumTilesInTwoRows(), direction.Value / 60);
    return neighbour >= 0 && neighbour < Count() ? neighbour : -1;
}

// An angle just below 360 counts as far from the right, not near it: boards were made with that.
Direction BubbleTopology::ApproximateFromAngle(float degrees) const {
    if (degrees < 0) degrees += 360;
    Direction nearest = Right;
    float best = 360;
    for (const Direction direction : directions) {
        const float difference = std::abs(static_cast<float>(direction.Value) - degrees);
        if (difference >= best) continue;
        nearest = direction;
        best = difference;
    }
    return nearest;
}

std::span<const Direction> BubbleTopology::AllDirections() const { return directions; }

BubbleTopology::Neighbours BubbleTopology::AllValidNeighbours(int index) const {
    Neighbours found;
    const int place = index % NumTilesInTwoRows(), count = Count();
    for (int direction = 0; direction < 6; ++direction) {
        const int neighbour = Step(index, place, direction);
        if (neighbour >= 0 && neighbour < count) found.indices[static_cast<std::size_t>(found.count++)] = neighbour;
    }
    return found;
}

vec2 BubbleTopology::GetPositioFromCoord(Coord coord) const {
    return {static_cast<float>(coord.x) + (coord.y & 1 ? 0.5f : 0.0f), -LINE_DIST_FACTOR * static_cast<float>(coord.y)};
}

Coord BubbleTopology::GetCoordFromPosition(vec2 position) const {
    const int y = static_cast<int>(std::nearbyint(position.y / -LINE_DIST_FACTOR));
    return {static_cast<int>(std::nearbyint(y & 1 ? position.x - 0.5f : position.x)), y};
}

const std::vector<vec2>& BubbleTopology::Positions() const {
    if (!tilePositions.empty()) return tilePositions;
    for (int y = 0; y < NumY; ++y) {
        const float height = (1 + LINE_DIST_FACTOR * static_cast<float>(NumY - 1 - y)) * tileRadius;
        for (int x = 0; x < RowLength(y); ++x)
            tilePositions.push_back({(static_cast<float>(x) + (y % 2 ? 0.5f : 0.0f)) * tileRadius, height});
    }
    return tilePositions;
}

int BubbleTopology::Count() const { return NumY / 2 * NumTilesInTwoRows() + (NumY % 2) * NumX; }

int BubbleTopology::GetClosest(vec2 point, float radius) const {
    int closest = -1;
    float best = std::min(9999.0f, radius);
    for (int i = 0; const vec2 position : Positions()) {
        if (const float distance = glm::distance(position, point); distance < best) {
            best = distance;
            closest = i;
        }
        ++i;
    }
    return closest;
}
