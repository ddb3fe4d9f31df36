#pragma once

#include <array>
#include <vector>

#include "base/Vectors.h"
#include "levels/BubbleTopology.h"

class Board;
class Piece;
class TWPiece;
class TileNeighbours;

// One cell of a board: the way to everything that lies on it and around it. A small value; two are equal when their
// indices are.
class Tile {
public:
    Tile() = default;
    Tile(Board* board, int index) : board(board), Index(index) {}
    static const Tile Invalid;

    Board* board = nullptr;
    int Index = -1;
    bool IsValid() const { return Index >= 0; }
    bool operator==(const Tile& other) const { return Index == other.Index; }

    Coord GetCoord() const;
    vec3 LocalPosition() const;  // on the board
    vec3 WorldPosition() const;
    bool Disabled() const;

    // The pieces here, the topmost first. The main piece is the one at the bottom; a tile can hold others without it.
    Piece* GetPiece() const;
    TWPiece* MainPiece() const;
    const std::vector<Piece*>& Pieces() const;
    bool IsOccupied() const { return !Pieces().empty(); }
    template <class T>
    T* FindPiece() const;

    // In the order of the grid's directions.
    TileNeighbours GetNeighboors() const;
    TileNeighbours GetOccupiedNeighboors() const;
    Tile GetNeighboor(Direction direction) const;  // Invalid off the grid
    Tile GetRelative(Coord offset) const;
};

inline const Tile Tile::Invalid{};

// The tiles around one, six at most.
class TileNeighbours {
public:
    const Tile* begin() const { return tiles.data(); }
    const Tile* end() const { return tiles.data() + count; }
    int Count() const { return count; }
    void Add(Tile tile) { tiles[static_cast<std::size_t>(count++)] = tile; }

private:
    std::array<Tile, 6> tiles;
    int count = 0;
};

// Why a piece is hit.
enum class HitCause : int {
    Unknown = 0,        // by nobody: it falls, or goes after the clusters
    PlacedByShot = 1,   // it was shot here
    DirectHit = 2,      // a ball came to rest beside it
    Cluster = 3,        // it is part of a group that pops
    Rainbow = 4,        // the same, begun by a rainbow ball
    RainbowSplash = 5,  // a neighbour popped by a rainbow
    Power = 6,
    ClusterSplash = 7,  // a neighbour popped in a group
};

// One hit on one piece, at a moment of the turn.
struct HitMark {
    TWPiece* piece = nullptr;
    HitCause cause = HitCause::Unknown;
    TWPiece* causedBy = nullptr;
    float time = 0;
    bool operator==(const HitMark&) const = default;
};
