#include "levelplay/screen/BoardCamera.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/app/Time.h"
#include "levelplay/board/ResolveState.h"
#include "levelplay/board/TWPiece.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

namespace {

constexpr float topBarHeight = 50;  // a row whose upper edge lies nearer to that of the camera counts as hidden

}  // namespace

void BoardCamera::Describe(Description<BoardCamera>& type) {
    type.Extends<LevelComponent>()
        .Field("panningRoot", &BoardCamera::panningRoot)
        .Field("boardBounds", &BoardCamera::boardBounds)
        .Field("boosterBarPivot", &BoardCamera::boosterBarPivot);
}

void BoardCamera::LevelBegins() {
    if (boosterBarPivot) boosterBarPivot->SetLocalPosition(vec3(0));
    On(session->Turn().ShotFired, [this](const std::vector<TurnLogic::Shot>& shots, ResolveState& state) {
        didCameraMoveLastTurn = false;
        const TurnLogic::Shot* highest = nullptr;
        for (const auto& shot : shots) {
            if (shot.hitTile.IsValid() && (!highest || shot.hitTile.GetCoord().y < highest->hitTile.GetCoord().y))
                highest = &shot;
        }
        if (highest) focusFiber.Start(MoveToShot(highest->hitTile));
        hitsApplied = state.AllHitsApplied.Subscribe([this](const std::vector<HitMark>& hits) {
            std::vector<ClusterTile> cluster;
            for (const HitMark& hit : hits) {
                const Tile tile = hit.piece->GetTile();  // invalid when the piece has left it, as a killed squid has
                if (tile.IsValid()) cluster.push_back({tile, hit.time});
            }
            if (!cluster.empty()) focusFiber.Push(MoveToCluster(std::move(cluster)));
        });
    });
    On(session->Turn().ResolveCompleted, [this](TurnLogic&) {
        hitsApplied.End();
        if (didCameraMoveLastTurn) moveBackFiber.Start(MoveBack());
    });
}

std::optional<vec3> BoardCamera::FocusPosition(Tile tile) const {
    if (!tile.IsValid()) return std::nullopt;
    const GameBoard& board = session->Turn().Board();
    const vec3 row = board.GetBoardRowNrWorldPosition(tile.GetCoord().y);
    if (Owner().PointToLocal(row).y <= GetElementSize(Owner()).y / 2 - topBarHeight) return std::nullopt;
    const float top = panningRoot->PointToLocal(board.GetBoardRowNrWorldPosition(0)).y,
                here = panningRoot->PointToLocal(row).y;
    // A row can be seen up to here: one row below the upper edge of the board's part of the screen.
    const SceneObject& bounds = boardBounds->Owner();
    const float edge = panningRoot->PointToLocal(bounds.PointToWorld({0, boardBounds->Size().y / 2, 0})).y,
                seen = edge - board.TileSizeInParentSpace();
    return vec3(0, -std::min(here - seen, top - seen), 0);
}

Routine BoardCamera::Pan(vec3 target, float maximumDuration) {
    const vec3 start = panningRoot->LocalPosition();
    const float duration = std::min(std::abs(target.y - start.y) / 500, maximumDuration);
    if (duration > 0)
        co_yield FiberAnimation::MoveLocalTransform(panningRoot, start, target, Curve::EaseInOut(0, 0, 1, 1), duration);
}

// Makes room for the board, which comes down to where the boosters are.
Routine BoardCamera::MoveBoosterBar(bool isAway) {
    if (!boosterBarPivot) return {};
    return FiberAnimation::MoveLocalTransform(boosterBarPivot, boosterBarPivot->LocalPosition(),
                                              isAway ? vec3(0, -300, 0) : vec3(0), Curve::EaseInOut(0, 0, 1, 1), 0.6f);
}

Routine BoardCamera::MoveToShot(Tile tile) {
    co_yield FiberHelper::Wait(0.1f);
    const auto focus = FocusPosition(tile);
    if (!focus) co_return;
    didCameraMoveLastTurn = true;
    co_yield FiberHelper::RunParallel({Pan(*focus, std::numeric_limits<float>::max()), MoveBoosterBar(true)});
}

// Moves the board so that the group can be seen before it pops. During a turn the board only ever moves further down.
Routine BoardCamera::MoveToCluster(std::vector<ClusterTile> cluster) {
    const auto top = std::ranges::min_element(cluster, {}, [](const ClusterTile& entry) { return entry.tile.Index; });
    if (!FocusPosition(top->tile)) co_return;
    didCameraMoveLastTurn = true;
    Run(MoveBoosterBar(true));
    std::ranges::stable_sort(cluster, {}, &ClusterTile::time);
    vec3 target = panningRoot->LocalPosition();
    for (float time = 0; time <= cluster.back().time; time += Time::Delta()) {
        const auto next = std::ranges::upper_bound(cluster, 2 * time, {}, &ClusterTile::time);
        if (next != cluster.begin()) {
            const auto focus = FocusPosition(std::prev(next)->tile);
            if (focus && focus->y < target.y) target = *focus;
        }
        const vec3 place = panningRoot->LocalPosition();
        panningRoot->SetLocalPosition(place + (target - place) * std::clamp(Time::Delta() * 4, 0.0f, 1.0f));
        co_yield NextFrame{};
    }
}

Routine BoardCamera::MoveBack() {
    for (float timer = 0.7f; timer >= 0 || !focusFiber.IsTerminated(); timer -= Time::Delta()) co_yield NextFrame{};
    co_yield FiberHelper::RunParallel({Pan(vec3(0), 0.5f), MoveBoosterBar(false)});
}
