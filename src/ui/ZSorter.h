#pragma once

#include "engine/scene/SceneObject.h"

// The bands of depth in which the things of the board lie, the nearest last.
enum class ZLayer : int {
    BehindWall = -1500,
    AboveWall = -500,
    BoardTile = 0,
    BackgroundAttachment = 50,
    BelowBoardPiece = 75,
    BoardPiece = 100,
    BoardPieceEffect = 125,
    ForegroundAttachment = 150,
    BoardMask = 200,
    BoardEdge = 300,
    AboveTilesAndPieces = 500,
    AboveTilesAndPieces2 = 550,
    AboveTilesAndPieces3 = 560,
    EffectOverlay = 600,
};

namespace ZLayerExtension {

inline float Z(ZLayer layer) { return static_cast<float>(-static_cast<int>(layer)) / 100; }
void AdjustTransform(ZLayer layer, SceneObject& object);

}  // namespace ZLayerExtension

// Keeps its object in a band of depth. Within the band lower ones are nearer.
class ZSorter : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>().Field("layer", &ZSorter::layer); }
    ZLayer layer = ZLayer::BoardPiece;

protected:
    void LateUpdate() override;
};
