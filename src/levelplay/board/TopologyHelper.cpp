#include "levelplay/board/TopologyHelper.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

bool AreApproximatelyEqual(float a, float b) {
    return std::abs(b - a) <
           std::max(0.000001f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}

// Puts the outermost tile in one direction first, and among equally far ones the nearest to `yPosition`.
auto FartherOut(float sign, float yPosition) {
    return [=](Tile a, Tile b) {
        const vec3 first = a.LocalPosition(), second = b.LocalPosition();
        if (!AreApproximatelyEqual(first.x, second.x)) return first.x * sign > second.x * sign;
        return std::abs(first.y - yPosition) < std::abs(second.y - yPosition);
    };
}

}  // namespace

bool TopologyHelper::Contains(Tile tile) const {
    const auto index = static_cast<std::size_t>(tile.Index);
    return index < isThere.size() && isThere[index];
}

void TopologyHelper::AddTile(Tile tile) {
    if (!tile.IsValid() || Contains(tile)) return;
    const auto index = static_cast<std::size_t>(tile.Index);
    if (index >= isThere.size()) isThere.resize(index + 1);
    isThere[index] = true;
    tiles.push_back(tile);
}

void TopologyHelper::AddRay(Tile origin, Direction direction, int distance) {
    int count = 1;
    for (Tile tile = origin; tile.IsValid(); tile = tile.GetNeighboor(direction)) {
        AddTile(tile);
        if (distance > 0 && count++ == distance) return;
    }
}

void TopologyHelper::AddRow(Tile origin, int distance) {
    AddRay(origin, BubbleTopology::Left, distance);
    AddRay(origin, BubbleTopology::Right, distance);
}

void TopologyHelper::AddRow(Tile origin, int height, int distance) {
    const auto step = [&](Tile& cursor, Direction first, Direction otherwise) {
        if (!cursor.IsValid()) return;
        const Tile next = cursor.GetNeighboor(first);
        cursor = next.IsValid() ? next : cursor.GetNeighboor(otherwise);
        AddRow(cursor, distance);
    };
    AddRow(origin, distance);
    Tile upper = origin, lower = origin;
    for (int i = 1; i < height; ++i) {
        if (i % 2)
            step(upper, BubbleTopology::LeftUp, BubbleTopology::RightUp);
        else
            step(lower, BubbleTopology::LeftDown, BubbleTopology::RightDown);
    }
}

void TopologyHelper::AddColumn(Tile origin, int height) {
    Tile cursor = origin;
    for (int step = 0; cursor.IsValid() && (step == 0 || step <= height); ++step) {
        if (step % 2 == 0) {
            AddTile(cursor);
            continue;
        }
        const Tile left = cursor.GetNeighboor(BubbleTopology::LeftUp),
                   right = cursor.GetNeighboor(BubbleTopology::RightUp);
        AddTile(left);
        AddTile(right);
        if (left.IsValid())
            cursor = left.GetNeighboor(BubbleTopology::RightUp);
        else
            cursor = right.IsValid() ? right.GetNeighboor(BubbleTopology::LeftUp) : Tile::Invalid;
    }
}

void TopologyHelper::AddColumn(Tile origin, int width, int height) {
    AddColumn(origin, height);
    Tile right = origin, left = origin;
    for (int i = 1; i < width; ++i) {
        Tile& cursor = i % 2 ? right : left;
        if (cursor.IsValid()) cursor = cursor.GetNeighboor(i % 2 ? BubbleTopology::Right : BubbleTopology::Left);
        AddColumn(cursor, height);
    }
}

void TopologyHelper::AddCircle(Tile center, int radius) {
    AddTile(center);
    std::vector<Tile> ring{center};
    for (int i = 0; i < radius; ++i) {
        std::vector<Tile> next;
        for (const Tile tile : ring) {
            for (const Tile neighbour : tile.GetNeighboors()) {
                if (Contains(neighbour)) continue;
                next.push_back(neighbour);
                AddTile(neighbour);
            }
        }
        ring = std::move(next);
    }
}

std::vector<Tile> TopologyHelper::GetSortedTiles(const std::function<bool(Tile, Tile)>& isBefore) const {
    std::vector<Tile> sorted = tiles;
    std::ranges::stable_sort(sorted, isBefore);
    return sorted;
}

Tile TopologyHelper::First(const std::function<bool(Tile, Tile)>& isBefore) const {
    const auto found = std::ranges::min_element(tiles, isBefore);
    return found == tiles.end() ? Tile::Invalid : *found;
}

Tile TopologyHelper::GetLeftMostTile(float yPosition) const { return First(FartherOut(-1, yPosition)); }
Tile TopologyHelper::GetRightMostTile(float yPosition) const { return First(FartherOut(1, yPosition)); }
Tile TopologyHelper::GetBottomMostTile() const {
    return First([](Tile a, Tile b) { return a.LocalPosition().y < b.LocalPosition().y; });
}
Tile TopologyHelper::GetTopMostTile() const {
    return First([](Tile a, Tile b) { return a.LocalPosition().y > b.LocalPosition().y; });
}

std::vector<std::vector<Tile>> TopologyHelper::GetRowTiles() const {
    std::vector<std::vector<Tile>> rows;
    for (const Tile tile : tiles) {
        const auto row =
            std::ranges::find(rows, tile.GetCoord().y, [](const auto& list) { return list.front().GetCoord().y; });
        if (row == rows.end())
            rows.push_back({tile});
        else
            row->push_back(tile);
    }
    return rows;
}

float TopologyHelper::Distance(Tile a, Tile b) { return glm::distance(a.LocalPosition(), b.LocalPosition()); }

std::vector<TopologyHelper::DistanceTile> TopologyHelper::GetDistanceTiles(
    Tile origin, const std::function<float(Tile, Tile)>& distance) const {
    std::vector<DistanceTile> found;
    for (const Tile tile : tiles) found.push_back({tile, distance(origin, tile)});
    return found;
}
