#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/Vectors.h"

// A place in the grid: the column within its row from the left, and the row from the top.
struct Coord {
    int x = 0, y = 0;
    Coord operator+(Coord other) const { return {x + other.x, y + other.y}; }
    Coord operator-(Coord other) const { return {x - other.x, y - other.y}; }
    bool operator==(const Coord&) const = default;
    std::string ToString() const;  // "[3,1]"
};

// One of the six ways from a tile to the next, as an angle: whole degrees, counter-clockwise from the right.
struct Direction {
    int Value = 0;
    Direction Opposite() const { return {(Value + 180) % 360}; }
    bool operator==(const Direction&) const = default;
};

class ITopology {
public:
    virtual ~ITopology() = default;
    virtual int GetIndexFromCoord(Coord coord) const = 0;
    virtual Coord GetCoordFromIndex(int index) const = 0;
    virtual int GetNeighbourIndex(int index, Direction direction) const = 0;  // -1 off the grid
    virtual vec2 GetPositionFromTile(int index) const = 0;
    virtual int Count() const = 0;
    virtual Direction ApproximateFromAngle(float degrees) const = 0;
    virtual std::span<const Direction> AllDirections() const = 0;
};

// A grid of hexagonally packed tiles. Row 0 is the top one; every second row is one tile shorter and shifted to the
// right by half a tile. Tiles are numbered row by row, so that the number of a tile says where it lies, whatever the
// number of rows.
class BubbleTopology final : public ITopology {
public:
    static constexpr float LINE_DIST_FACTOR = 0.8660254f;  // from row to row, in tiles

    static constexpr Direction Right{0}, RightUp{60}, LeftUp{120}, Left{180}, LeftDown{240}, RightDown{300};

    BubbleTopology(int numX, int numY, float tileRadius) : NumX(numX), NumY(numY), tileRadius(tileRadius) {}
    // A grid with as many whole rows as are needed for that many tiles.
    static BubbleTopology CreateFromTotal(int numX, int total, float tileRadius);

    int NumX, NumY;
    int NumTilesInTwoRows() const { return 2 * NumX - 1; }
    int RowLength(int row) const { return NumX - row % 2; }
    float TotalWidth() const { return tileRadius * static_cast<float>(NumX); }
    float TotalHeight() const { return tileRadius * (1 + LINE_DIST_FACTOR * static_cast<float>(NumY - 1)); }

    // Calculates an index even for coordinates off the grid, so check them first.
    int GetIndexFromCoord(Coord coord) const override;
    Coord GetCoordFromIndex(int index) const override;
    int GetNeighbourIndex(int index, Direction direction) const override;
    Direction ApproximateFromAngle(float degrees) const override;
    std::span<const Direction> AllDirections() const override;
    // Up to six, in the order of the directions.
    struct Neighbours {
        std::array<int, 6> indices;
        int count = 0;
        const int* begin() const { return indices.data(); }
        const int* end() const { return indices.data() + count; }
    };
    Neighbours AllValidNeighbours(int index) const;

    // Places are measured in tiles from the middle of tile (0, 0). Lower rows have a smaller y.
    vec2 GetPositionFromTile(int index) const override { return GetPositioFromCoord(GetCoordFromIndex(index)); }
    vec2 GetPositioFromCoord(Coord coord) const;
    Coord GetCoordFromPosition(vec2 position) const;
    int GetTileFromPosition(vec2 position) const { return GetIndexFromCoord(GetCoordFromPosition(position)); }

    // In units of the tile radius, from the lower left corner of the grid; rows climb.
    const std::vector<vec2>& Positions() const;
    vec2 operator[](int index) const { return Positions().at(static_cast<std::size_t>(index)); }
    int Count() const override;
    int GetClosest(vec2 point, float radius) const;  // -1 when none is nearer than the radius

private:
    int Step(int index, int placeInTwoRows, int direction) const;

    float tileRadius;
    mutable std::vector<vec2> tilePositions;
};
