#include "levelplay/board/Piece.h"

#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/board/Board.h"
#include "ui/UISprite.h"
#include "ui/ZSorter.h"

void Piece::Describe(Description<Piece>& type) {
    type.Extends<Component>().Field("prewarmAmount", &Piece::prewarmAmount);
}

PieceId Piece::TypeId() const {
    if (typeName.IsAbsent()) typeName = Name(Type().name);
    return {typeName, GetMatchFlag()};
}

void Piece::TakenFromPool() {
    tileIndex = -1;
    SetDirection(0);
}

void Piece::SetTileIndex(int index) {
    if (board) board->SetPieceTileIndex(*this, index);
    tileIndex = index;
}

void Piece::SetDirection(int degrees) {
    direction = degrees;
    Owner().SetLocalAngle(static_cast<float>(degrees));
}

void Piece::AlignToTile() {
    if (tileIndex < 0) return;
    Owner().SetLocalPosition(board->GetTilePosition(tileIndex));
    Owner().SetLocalAngle(static_cast<float>(direction));
    if (Owner().Layer() != board->Root().Layer()) Owner().SetLayerOfTree(board->Root().Layer());
    if (auto* sorter = Get<ZSorter>()) sorter->layer = static_cast<ZLayer>(TileLayer() * 50 + 100);
}

void PieceSpriteVisuals::VisualsChanged() {
    const Color color = Highlighted() ? Color::white : Color{0.5f, 0.5f, 0.5f, 1};
    for (UISprite* sprite : Owner().GetAllInTree<UISprite>(true)) sprite->SetColor(color.WithAlpha(sprite->Alpha()));
    for (auto* puppet : Owner().GetAllInTree<SkeletalAnimation>(true)) puppet->SetColor(color);
}
