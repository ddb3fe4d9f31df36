#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/scene/ObjectPool.h"
#include "levelplay/board/Piece.h"
#include "levelplay/board/PieceDatabase.h"
#include "levelplay/board/Tile.h"

// Everything that lies on the grid of a level. It owns the pieces, which come from a pool and go back there, and knows
// what is on each tile; where a piece is drawn only shows that.
class Board {
public:
    Board();
    virtual ~Board();
    Board(const Board&) = delete;
    Board& operator=(const Board&) = delete;

    virtual const BubbleTopology& Topology() const = 0;
    virtual vec3 TileOffset() const = 0;
    virtual bool TileIndexDisabled(int) const { return false; }
    virtual void BuildLevel() = 0;

    // Gives the board its place in the scene. Call it before anything else.
    void InitializePool(SceneObject& parent);
    SceneObject& Root() const { return *root; }
    float TileSize = 0;
    vec3 GetTilePosition(int index) const;

    Tile GetTile(int index) { return {this, index}; }
    bool IsTileOccupied(int index) const { return !GetPiecesAtTileIndex(index).empty(); }
    const std::vector<Piece*>& GetPiecesAtTileIndex(int index) const;
    // The tiles with pieces, in the order of their indices. The span is only valid until a tile is filled or emptied.
    std::span<const int> OccupiedTileIndexes() const { return occupied; }
    std::vector<int> GetOccupiedTilesIndexes() const { return occupied; }
    std::vector<Tile> GetOccupiedTiles();
    template <class T>
    int CountAllPiecesWithClass() const {
        return static_cast<int>(std::ranges::count_if(occupied, [&](int index) { return Is<T>(MainPieceAt(index)); }));
    }
    template <class T>
    std::vector<Tile> FindAllWithPieceClass() {
        std::vector<Tile> found;
        for (const int index : occupied) {
            if (Is<T>(MainPieceAt(index))) found.push_back(GetTile(index));
        }
        return found;
    }
    Piece* MainPieceAt(int index) const;
    // The nearest tile that may be used and that the filter accepts; Invalid when none is nearer than the radius.
    Tile GetClosest(vec2 position, float radius, const std::function<bool(Tile)>& filter = {});

    const PieceDatabase& PieceDb() const { return PieceDatabase::Instance(); }
    // Makes a piece that lies on no tile yet. Null when the catalogue doesn't have it.
    Piece* SpawnPiece(const PieceId& id);
    // Puts a new piece on a tile. Null when the tile may not be used, or has a piece on that layer already.
    Piece* SpawnPieceAt(int index, const PieceId& id);
    void DespawnPiece(Piece& piece);
    void RemovePieceWithoutDespawn(Piece& piece) { piece.SetTileIndex(-1); }

    // Only Piece::SetTileIndex calls this.
    void SetPieceTileIndex(Piece& piece, int index);

private:
    template <class T>
    static bool Is(const Piece* piece) {
        if constexpr (std::is_final_v<T>)
            return piece && &piece->Type() == &TypeOf<T>();
        else
            return dynamic_cast<const T*>(piece);
    }
    void AttachToTile(Piece& piece, int index);
    void DetachFromTile(Piece& piece, int index);

    std::vector<std::vector<Piece*>> elementsAtIndex;
    std::vector<int> occupied;  // sorted
    Handle<SceneObject> root;
    std::unique_ptr<ObjectPool> pool;
};
