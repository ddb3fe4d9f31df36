#include <algorithm>

#include "engine/app/Time.h"
#include "levelplay/board/ResolveState.h"
#include "levelplay/board/TWPiece.h"
#include "levelplay/board/TurnLogic.h"
#include "levelplay/cannon/Trajectory.h"
#include "levelplay/session/LevelSession.h"
#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UIElement.h"
#include "ui/ZSorter.h"

void TurnLogic::Shot::Calculate(GameBoard& board, AimRay ray) {
    origin = ray.origin;
    collisionPoints = Trajectory::CalculateTrajectoryHits(board, ray.origin, ray.direction, hitTile, bounces);
}

float TurnLogic::Shot::Length() const {
    float length = 0;
    for (vec2 from = origin; const vec2 point : collisionPoints) {
        length += glm::distance(from, point);
        from = point;
    }
    return length;
}

// Balls that are shot together arrive together.
Routine TurnLogic::AnimateShots(PieceId id, std::vector<Shot> shots, std::shared_ptr<ResolveState> state) {
    const auto& visuals = LevelVisuals::Instance();
    float shortest = std::numeric_limits<float>::max();
    for (const Shot& shot : shots) shortest = std::min(shortest, shot.Length());
    shortest = std::max(shortest, 1.0f);  // a ball may touch something where it starts
    std::vector<Routine> flights;
    for (const Shot& shot : shots) {
        const float speed =
            shots.size() == 1 ? visuals.shotSpeed : shot.Length() / (shortest / visuals.shotSpeedMultiple);
        flights.push_back(AnimateShot(shot, id, state, speed));
    }
    co_yield FiberHelper::RunParallel(std::move(flights));
}

Routine TurnLogic::AnimateShot(Shot shot, PieceId id, std::shared_ptr<ResolveState> state, float speed) {
    auto* piece = static_cast<TWPiece*>(board->SpawnPiece(id));
    if (!piece) co_return;
    SceneObject& object = piece->Owner();
    if (auto* element = object.Get<UIElement>()) element->SetSize(vec2(board->TileSize));
    if (auto* sorter = object.Get<ZSorter>()) sorter->layer = ZLayer::BoardPiece;
    object.SetLocalPosition({shot.origin, 0});
    piece->Initialize(session);

    const vec2 landing = shot.collisionPoints.back();
    const Tile destination = board->GetClosest(
        landing, board->TileSize, [&](Tile tile) { return !tile.GetPiece() && !state->HasNewPieceAt(tile); });

    // A listener may take the ball out of the air. It goes back to the pool then, where it may become another piece.
    const auto isIntercepted = std::make_shared<bool>(false);
    ShotMovementStarted.Raise(*piece, [this, piece, isIntercepted] {
        if (std::exchange(*isIntercepted, true)) return;
        PieceDiscarded.Raise(*piece);
        board->DespawnPiece(*piece);
    });
    vec2 source = shot.origin;
    for (std::size_t i = 0; i < shot.collisionPoints.size() && !*isIntercepted; ++i) {
        const vec2 target = shot.collisionPoints[i];
        Routine custom = CustomPieceMovement
                             ? CustomPieceMovement(static_cast<int>(i), *piece, {source, 0}, {target, 0}, speed)
                             : Routine();
        if (custom) {
            co_yield FiberHelper::RunWhile(std::move(custom), [isIntercepted] { return !*isIntercepted; });
        } else {
            co_yield FiberAnimation::Animate(glm::distance(source, target) / speed, [=, &object](float t) {
                if (!*isIntercepted) object.SetLocalPosition({source + (target - source) * t, 0});
            });
        }
        if (shot.bounces[i].IsValid()) OptimizedAddForcesToBubbleWobble(shot.bounces[i], &object);
        source = target;
    }
    ShotMovementEnded.Raise(*piece);
    if (*isIntercepted) co_return;

    if (shot.hitTile.IsValid() && destination.IsValid() && !state->HasNewPieceAt(destination)) {
        piece->SetTileIndex(destination.Index);
        state->newPiecePerTile.push_back({destination, piece});
        piece->AlignToTile();
        OptimizedAddForcesToBubbleWobble(destination, nullptr);
        piece->ActivateSpring({landing, 0}, 30);
    } else {
        PieceDiscarded.Raise(*piece);
        board->DespawnPiece(*piece);
    }
}

// Pushes all pieces that hang together with this one, the weaker the farther away they are.
void TurnLogic::OptimizedAddForcesToBubbleWobble(Tile tile, const SceneObject* pushing) {
    TWPiece* main = tile.MainPiece();
    if (!main) return;
    const vec3 source = main->Owner().Position();
    const float area = LevelVisuals::Instance().piecesSpringArea;
    std::vector<bool> isVisited(static_cast<std::size_t>(board->Topology().Count()));
    std::vector<Tile> visited{tile};
    isVisited[static_cast<std::size_t>(tile.Index)] = true;
    for (std::size_t i = 0; i < visited.size(); ++i) {
        for (const Tile neighbour : visited[i].GetOccupiedNeighboors()) {
            if (isVisited[static_cast<std::size_t>(neighbour.Index)]) continue;
            const float distance = glm::distance(source, neighbour.Pieces().front()->Owner().Position());
            if (distance < 1 || distance >= area) continue;
            isVisited[static_cast<std::size_t>(neighbour.Index)] = true;
            visited.push_back(neighbour);
            for (Piece* piece : neighbour.Pieces())
                static_cast<TWPiece*>(piece)->ActivateSpring(source, 30 * (area - distance) / area);
        }
    }
    if (pushing)
        main->ActivateSpring(pushing->Position(), 15 * (area - glm::distance(pushing->Position(), source)) / area);
}
