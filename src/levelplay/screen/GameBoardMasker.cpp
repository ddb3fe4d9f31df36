#include "levelplay/screen/GameBoardMasker.h"

#include "levelplay/screen/GameView.h"
#include "ui/MaskOverlay.h"
#include "ui/UIViewManager.h"

namespace {

constexpr vec2 maskTileSize{90}, targetSize{250};

Handle<Camera> boardCamera;

void AddOval(vec3 place, vec2 size) {
    const auto hole = MaskOverlay::Instance().AddCutout();
    hole->SetFromWorldSpace(boardCamera.Get(), place, size);
    hole->SetOval(true);
}

}  // namespace

void GameBoardMasker::Begin(const GameBoard& board) {
    MaskOverlay& overlay = MaskOverlay::Instance();
    if (const auto* view = UIViewManager::Instance().FindView<GameView>()) overlay.SetDepthAboveView(*view);
    overlay.Enable();
    boardCamera = Camera::OfLayer(board.Root().Layer());
}

void GameBoardMasker::HighlightTiles(const std::vector<int>& tiles, GameBoard& board) {
    for (const int tile : tiles) AddOval(board.GetTile(tile).WorldPosition(), maskTileSize);
}
void GameBoardMasker::HighlightTarget(Tile tile) { AddOval(tile.WorldPosition(), targetSize); }
void GameBoardMasker::HighlightPos(vec3 place, float size) { AddOval(place, vec2(size)); }

void GameBoardMasker::HighlightShooter() {
    const auto* view = UIViewManager::Instance().FindView<GameView>();
    if (view && view->cannon)
        MaskOverlay::Instance().AddCutout()->SetOvalFromGameObject(*view->cannon->muzzlePivot, targetSize);
}

void GameBoardMasker::End() {
    MaskOverlay::Instance().Disable();
    MaskOverlay::Instance().Clear();
}
