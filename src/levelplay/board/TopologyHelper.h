#pragma once

#include <functional>
#include <vector>

#include "levelplay/board/Tile.h"

// A shape of tiles: circles, rows, columns and rays are put together, then asked for what they cover. Every tile is
// there once, in the order in which they were added.
class TopologyHelper {
public:
    struct DistanceTile {
        Tile tile;
        float distance = 0;
    };

    // Building the shape. Nothing off the grid joins it.
    void AddTile(Tile tile);
    // Adds that many tiles in one direction, of which the origin is the first. With 0 it goes on to the edge.
    void AddRay(Tile origin, Direction direction, int distance);
    // Adds tiles of the origin's row on both sides of it. With a height it adds that many rows: one above, one below,
    // two above, and so on.
    void AddRow(Tile origin, int distance);
    void AddRow(Tile origin, int height, int distance);
    // Adds the origin and that many rows above it, which have two tiles and one in turn. With a width it adds that many
    // columns: one to the right, one to the left, and so on.
    void AddColumn(Tile origin, int height);
    void AddColumn(Tile origin, int width, int height);
    // Adds ring after ring around the centre. The circle doesn't grow through tiles that were in the shape before.
    void AddCircle(Tile center, int radius);

    const std::vector<Tile>& GetTiles() const { return tiles; }
    std::vector<Tile> GetSortedTiles(const std::function<bool(Tile, Tile)>& isBefore) const;
    // Of an empty shape they are Invalid. Among tiles equally far out the one nearest to that height is taken.
    Tile GetLeftMostTile(float yPosition) const;
    Tile GetRightMostTile(float yPosition) const;
    Tile GetBottomMostTile() const;
    Tile GetTopMostTile() const;
    // One list a row, in the order in which the rows were met.
    std::vector<std::vector<Tile>> GetRowTiles() const;

    static float Distance(Tile a, Tile b);
    std::vector<DistanceTile> GetDistanceTiles(Tile origin,
                                               const std::function<float(Tile, Tile)>& distance = Distance) const;

private:
    bool Contains(Tile tile) const;
    Tile First(const std::function<bool(Tile, Tile)>& isBefore) const;

    std::vector<Tile> tiles;
    std::vector<bool> isThere;  // by index
};
