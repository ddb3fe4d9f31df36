#include "levelplay/board/Board.h"

#include <algorithm>
#include <limits>

#include "base/Log.h"
#include "levelplay/board/TWPiece.h"

Board::Board() = default;

Board::~Board() {
    if (Piece::StaticBoard() == this) Piece::SetStaticBoard(nullptr);
}

void Board::InitializePool(SceneObject& parent) {
    root = &SceneObject::Create("Board", &parent);
    root->SetLayer(parent.Layer());
    SceneObject& pieces = SceneObject::Create("PiecesPool", root.Get());
    pieces.SetLocalPosition({0, 0, -1});
    pool = std::make_unique<ObjectPool>(pieces);
    for (const PieceInfo* info : PieceDb().AllPieces()) {
        if (info->gamePrefab && info->gamePrefab->prewarmAmount > 0)
            pool->Preload(info->gamePrefab->Owner(), info->gamePrefab->prewarmAmount);
    }
    Piece::SetStaticBoard(this);
}

vec3 Board::GetTilePosition(int index) const {
    return {(Topology().GetPositionFromTile(index) + vec2(TileOffset())) * TileSize, 0};
}

// ---- Tiles

const std::vector<Piece*>& Board::GetPiecesAtTileIndex(int index) const {
    static const std::vector<Piece*> none;
    return index >= 0 && index < std::ssize(elementsAtIndex) ? elementsAtIndex[static_cast<std::size_t>(index)] : none;
}

// Pieces are sorted by falling layer. The main piece has layer 0, so it is the last one, if the tile has any.
Piece* Board::MainPieceAt(int index) const {
    const auto& pieces = GetPiecesAtTileIndex(index);
    return !pieces.empty() && pieces.back()->TileLayer() == 0 ? pieces.back() : nullptr;
}

std::vector<Tile> Board::GetOccupiedTiles() {
    std::vector<Tile> tiles;
    tiles.reserve(occupied.size());
    for (const int index : occupied) tiles.emplace_back(this, index);
    return tiles;
}

// Searches only the rows around the position, and in each of them only the nearest columns.
Tile Board::GetClosest(vec2 position, float radius, const std::function<bool(Tile)>& filter) {
    Tile closest;
    float best = std::numeric_limits<float>::max();
    const auto& grid = Topology();
    const vec2 inTiles = position / TileSize - vec2(TileOffset());
    const float reach = std::min(radius / TileSize, 4000.0f);
    const float rowHeight = BubbleTopology::LINE_DIST_FACTOR;
    const int firstRow = std::max(0, static_cast<int>(std::floor((-inTiles.y - reach) / rowHeight)));
    const int lastRow = std::min(grid.NumY - 1, static_cast<int>(std::ceil((-inTiles.y + reach) / rowHeight)));
    for (int y = firstRow; y <= lastRow; ++y) {
        const int firstColumn = std::max(0, static_cast<int>(std::floor(inTiles.x - reach)) - 1);
        const int lastColumn = std::min(grid.RowLength(y) - 1, static_cast<int>(std::ceil(inTiles.x + reach)));
        for (int x = firstColumn; x <= lastColumn; ++x) {
            const Tile tile = GetTile(grid.GetIndexFromCoord({x, y}));
            const float distance = glm::distance(vec2(GetTilePosition(tile.Index)), position);
            if (distance >= best || distance >= radius || TileIndexDisabled(tile.Index) || (filter && !filter(tile)))
                continue;
            closest = tile;
            best = distance;
        }
    }
    return closest;
}

// ---- Pieces

Piece* Board::SpawnPiece(const PieceId& id) {
    if (id.IsEmpty()) return nullptr;
    const PieceInfo* info = PieceDb().GetPiece(id);
    if (!info || !info->gamePrefab) {
        Log::Error("there is no piece '{}' to put on the board", id.ToString());
        return nullptr;
    }
    SceneObject& object = pool->Spawn(info->gamePrefab->Owner());
    object.SetLayerOfTree(root->Layer());
    object.SetLocalScale(1);
    auto& piece = object.Need<Piece>();
    piece.TakenFromPool();
    piece.SpawnedByBoard(*this);
    return &piece;
}

Piece* Board::SpawnPieceAt(int index, const PieceId& id) {
    if (index < 0 || index >= Topology().Count() || TileIndexDisabled(index)) return nullptr;
    const PieceInfo* info = PieceDb().GetPiece(id);
    if (info && info->gamePrefab) {
        const int layer = info->gamePrefab->TileLayer();
        if (std::ranges::any_of(GetPiecesAtTileIndex(index),
                                [&](const Piece* piece) { return piece->TileLayer() == layer; }))
            return nullptr;
    }
    Piece* piece = SpawnPiece(id);
    if (!piece) return nullptr;
    piece->SetTileIndex(index);
    piece->AlignToTile();
    return piece;
}

void Board::DespawnPiece(Piece& piece) {
    piece.SetTileIndex(-1);
    piece.ReturnedToPool();
    pool->Despawn(piece.Owner());
}

void Board::SetPieceTileIndex(Piece& piece, int index) {
    if (piece.TileIndex() >= 0) DetachFromTile(piece, piece.TileIndex());
    if (index >= 0) AttachToTile(piece, index);
}

void Board::AttachToTile(Piece& piece, int index) {
    if (index >= std::ssize(elementsAtIndex))
        elementsAtIndex.resize(static_cast<std::size_t>(std::max(index + 1, Topology().Count())));
    auto& pieces = elementsAtIndex[static_cast<std::size_t>(index)];
    if (pieces.empty()) occupied.insert(std::ranges::lower_bound(occupied, index), index);
    pieces.insert(
        std::ranges::find_if(pieces, [&](const Piece* other) { return other->TileLayer() < piece.TileLayer(); }),
        &piece);
}

void Board::DetachFromTile(Piece& piece, int index) {
    auto& pieces = elementsAtIndex[static_cast<std::size_t>(index)];
    std::erase(pieces, &piece);
    if (pieces.empty()) occupied.erase(std::ranges::lower_bound(occupied, index));
}
