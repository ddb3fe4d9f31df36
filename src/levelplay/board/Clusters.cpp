#include "levelplay/board/Clusters.h"

#include <algorithm>

#include "levelplay/board/GameBoard.h"
#include "levelplay/board/PieceTypes.h"

namespace {

// The tiles that a search has seen.
class TileSet {
public:
    explicit TileSet(const Board& board) : isIn(static_cast<std::size_t>(board.Topology().Count())) {}
    bool Contains(int index) const { return isIn[static_cast<std::size_t>(index)]; }
    void Add(int index) { isIn[static_cast<std::size_t>(index)] = true; }

private:
    std::vector<bool> isIn;
};

// Adds all neighbours that join the group before it goes on from any of them.
void Grow(Tile from, int level, bool rainbow, TileSet& seen, std::vector<Clusters::ClusterHit>& cluster) {
    const TWPiece& reference = *from.MainPiece();
    std::vector<Tile> further;
    for (const Tile neighbour : from.GetNeighboors()) {
        if (!neighbour.GetPiece() || seen.Contains(neighbour.Index) ||
            !Clusters::TileCanBeClustered(neighbour, reference))
            continue;
        cluster.push_back({neighbour.Index, level, rainbow});
        seen.Add(neighbour.Index);
        if (Clusters::TileCanClusterFurther(neighbour)) further.push_back(neighbour);
    }
    for (const Tile tile : further) Grow(tile, level + 1, rainbow, seen, cluster);
}

bool IsCloud(const Piece* piece) { return piece && IsExactly<CloudPiece>(*piece); }

}  // namespace

bool Clusters::TileCanClusterFurther(Tile tile) {
    return std::ranges::none_of(tile.Pieces(), [](const Piece* piece) {
        return static_cast<const TWPiece*>(piece)->PreventFurtherClustering();
    });
}

bool Clusters::TileCanBeClustered(Tile tile, const TWPiece& reference) {
    if (std::ranges::any_of(tile.Pieces(),
                            [](const Piece* piece) { return static_cast<const TWPiece*>(piece)->PreventClustering(); }))
        return false;
    const MatchFlag color = reference.GetMatchFlag();
    return IsExactly<RainbowPiece>(reference) || (!color.IsEmpty() && tile.GetPiece()->GetMatchFlag() == color);
}

std::vector<Clusters::ClusterHit> Clusters::FindClusterFromTile(Tile tile) {
    const Piece* piece = tile.GetPiece();
    if (!piece) return {};
    const bool rainbow = IsExactly<RainbowPiece>(*piece);
    std::vector<ClusterHit> cluster{{tile.Index, 0, rainbow}};
    TileSet seen(*tile.board);
    seen.Add(tile.Index);
    Grow(tile, 1, rainbow, seen, cluster);
    return cluster;
}

std::vector<Clusters::ClusterHit> Clusters::FindAllClusters(std::span<const Tile> origins) {
    std::vector<ClusterHit> all;
    for (const Tile origin : origins) {
        const auto cluster = FindClusterFromTile(origin);
        if (cluster.size() >= 3 || (!cluster.empty() && cluster[0].fromRainbow))
            all.insert(all.end(), cluster.begin(), cluster.end());
    }
    return all;
}

std::vector<int> Clusters::FindUnattachedClouds(Board& board) {
    std::vector<int> found;
    for (const int index : board.OccupiedTileIndexes()) {
        const Tile tile = board.GetTile(index);
        if (!IsCloud(tile.GetPiece())) continue;
        const bool isAlone = std::ranges::none_of(tile.GetNeighboors(), [](Tile neighbour) {
            return neighbour.GetPiece() && !IsCloud(neighbour.GetPiece());
        });
        if (isAlone) found.push_back(index);
    }
    return found;
}

std::vector<int> Clusters::FindUnattachedTilesSemiOptimized(Board& board, const std::vector<int>& ignoredClouds) {
    const auto& gameBoard = static_cast<const GameBoard&>(board);
    TileSet seen(board);
    for (const int cloud : ignoredClouds) seen.Add(cloud);
    std::vector<int> found;
    for (const int start : board.OccupiedTileIndexes()) {
        if (seen.Contains(start)) continue;
        std::vector<int> group{start};
        seen.Add(start);
        bool isAttached = false;
        for (std::size_t i = 0; i < group.size(); ++i) {
            const Tile tile = board.GetTile(group[i]);
            isAttached = isAttached || gameBoard.TileIndexIsAtTop(tile.Index) || IsCloud(tile.GetPiece());
            for (const Tile neighbour : tile.GetNeighboors()) {
                if (!neighbour.IsOccupied() || seen.Contains(neighbour.Index)) continue;
                group.push_back(neighbour.Index);
                seen.Add(neighbour.Index);
            }
        }
        if (!isAttached) found.insert(found.end(), group.begin(), group.end());
    }
    return found;
}
