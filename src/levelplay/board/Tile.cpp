#include "levelplay/board/Tile.h"

#include "levelplay/board/Board.h"
#include "levelplay/board/TWPiece.h"

Coord Tile::GetCoord() const { return board->Topology().GetCoordFromIndex(Index); }
vec3 Tile::LocalPosition() const { return board->GetTilePosition(Index); }
vec3 Tile::WorldPosition() const { return board->Root().PointToWorld(LocalPosition()); }
bool Tile::Disabled() const { return board->TileIndexDisabled(Index); }

const std::vector<Piece*>& Tile::Pieces() const {
    static const std::vector<Piece*> none;
    return board ? board->GetPiecesAtTileIndex(Index) : none;
}
Piece* Tile::GetPiece() const { return board ? board->MainPieceAt(Index) : nullptr; }
TWPiece* Tile::MainPiece() const { return static_cast<TWPiece*>(GetPiece()); }

TileNeighbours Tile::GetNeighboors() const {
    TileNeighbours found;
    for (const int index : board->Topology().AllValidNeighbours(Index)) found.Add({board, index});
    return found;
}
TileNeighbours Tile::GetOccupiedNeighboors() const {
    TileNeighbours found;
    for (const Tile tile : GetNeighboors()) {
        if (tile.IsOccupied()) found.Add(tile);
    }
    return found;
}

Tile Tile::GetNeighboor(Direction direction) const {
    const int index = board->Topology().GetNeighbourIndex(Index, direction);
    return index < 0 ? Invalid : Tile(board, index);
}

Tile Tile::GetRelative(Coord offset) const {
    const auto& grid = board->Topology();
    const Coord there = GetCoord() + offset;
    const bool isThere = there.y >= 0 && there.y < grid.NumY && there.x >= 0 && there.x < grid.RowLength(there.y);
    return isThere ? Tile(board, grid.GetIndexFromCoord(there)) : Invalid;
}
