#pragma once

#include <span>
#include <vector>

#include "levelplay/board/Tile.h"

// Groups on the board: those that pop together, and those that hang on nothing.
namespace Clusters {

struct ClusterHit {
    int tileIndex;
    int step;  // how many steps the search took to get here; it sets when the tile pops
    bool fromRainbow;
};

// The group that pops, beginning with this tile. A coloured piece passes it on to its own colour, a rainbow ball to all
// neighbours.
std::vector<ClusterHit> FindClusterFromTile(Tile tile);
// The groups of all these tiles, one after another, as far as they pop: from three pieces on, or with a rainbow ball.
std::vector<ClusterHit> FindAllClusters(std::span<const Tile> origins);

bool TileCanClusterFurther(Tile tile);
bool TileCanBeClustered(Tile tile, const TWPiece& reference);

// Clouds that touch nothing but clouds.
std::vector<int> FindUnattachedClouds(Board& board);
// All pieces that hang neither on the top row nor on a cloud.
std::vector<int> FindUnattachedTilesSemiOptimized(Board& board, const std::vector<int>& ignoredClouds);

}  // namespace Clusters
