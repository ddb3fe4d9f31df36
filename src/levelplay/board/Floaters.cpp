#include "levelplay/board/Floaters.h"

#include <cmath>

#include "engine/app/Time.h"
#include "levelplay/board/Clusters.h"
#include "levelplay/board/GameBoard.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelSession.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

// Lets the tiles fall, from the middle column outwards.
void Floaters::LetFall(LevelSession& session, ResolveState& state, const std::vector<int>& tiles,
                       std::vector<TWPiece*>& detached) {
    for (const int index : tiles) {
        const Tile tile = state.board.GetTile(index);
        const float delay = static_cast<float>(std::abs(tile.GetCoord().x - 6)) * 0.05f;
        for (Piece* lying : tile.Pieces()) {
            auto* piece = static_cast<TWPiece*>(lying);
            IHitResolver& resolver = state.CreatePieceResolver(*piece);
            resolver.MarkForRemoval(0, Points::POINTS_FOR_UNATTACHED);
            resolver.QueueAnimation(AnimateFallingPiece(piece, session.NonMovingEffectRoot), delay);
            detached.push_back(piece);
        }
    }
}

Routine Floaters::Resolve(LevelSession* session, std::shared_ptr<ResolveState> state) {
    std::vector<TWPiece*> detached;
    const std::vector<int> clouds = Clusters::FindUnattachedClouds(state->board);
    for (const int cloud : clouds) {
        for (Piece* lying : state->board.GetTile(cloud).Pieces()) {
            auto* piece = static_cast<TWPiece*>(lying);
            IHitResolver& resolver = state->CreatePieceResolver(*piece);
            resolver.MarkForRemoval(0, Points::POINTS_FOR_UNATTACHED);
            if (IsExactly<CloudPiece>(*piece))
                resolver.QueueAnimation(static_cast<CloudPiece*>(piece)->AnimateDandelionExplode());
            detached.push_back(piece);
        }
    }
    LetFall(*session, *state, Clusters::FindUnattachedTilesSemiOptimized(state->board, clouds), detached);
    for (TWPiece* piece : detached) piece->DetachFromBoard();
    co_yield state->ApplyAllHits();
}

Routine Floaters::ResolveTileList(LevelSession* session, std::shared_ptr<ResolveState> state, std::vector<int> tiles) {
    std::vector<TWPiece*> detached;
    LetFall(*session, *state, tiles, detached);
    for (TWPiece* piece : detached) piece->DetachFromBoard();
    co_yield state->ApplyAllHits();
}

Routine Floaters::AnimateFallingPiece(TWPiece* piece, Handle<SceneObject> effectRoot, TransformRule rule) {
    piece->DisableSpring();
    SceneObject& object = piece->Owner();
    const vec3 origin = object.LocalPosition();
    if (!IsExactly<CloudPiece>(*piece) && !IsExactly<GoalPiece>(*piece)) {
        const float drift = GlobalRandom::Range(-100.0f, 100.0f), lift = static_cast<float>(GlobalRandom::Range(0, 80));
        const float angle = object.LocalAngle();
        // The board may move while the piece falls, and the floor moves relative to it. So the target is computed anew
        // in each frame.
        const auto targetY = [&object, lift, origin] {
            return lift + (FloorWorldPositionFunction ? object.Parent()->PointToLocal(FloorWorldPositionFunction()).y
                                                      : origin.y - 600);
        };
        const Curve& curve = LevelVisuals::Instance().fallingCurve;
        co_yield FiberAnimation::Animate((origin.y - targetY()) * 0.001f, [=, &object, &curve](float t) {
            const float way = curve.IsEmpty() ? t * t : curve.Evaluate(t * curve.Length());
            vec4 place{origin.x + drift * t, origin.y + (targetY() - origin.y) * way, origin.z, angle + way * drift};
            if (rule) place = rule(t, vec3(place), place.w);
            object.SetLocalPosition(vec3(place));
            object.SetLocalAngle(place.w);
        });
    }
    const vec3 end = object.Position();
    if (SpawnedEffect* smoke = EffectPool::Instance().SpawnEffect("BubblePopSmoke", end, object.Layer())) {
        smoke->Owner().SetPosition({end.x, end.y, origin.z - 5});
        if (effectRoot) smoke->Owner().SetParent(effectRoot.Get(), SceneObject::Keep::World);
    }
    co_yield FiberHelper::Wait(2.0f / Time::targetFrameRate);
    object.SetLocalScale(0);
}
