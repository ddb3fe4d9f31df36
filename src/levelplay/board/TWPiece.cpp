#include "levelplay/board/TWPiece.h"

#include "engine/app/Time.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/board/ResolveState.h"
#include "levelplay/effects/PaintballPieceEffect.h"
#include "levelplay/session/LevelVisuals.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/UISprite.h"
#include "ui/ZSorter.h"

namespace {

constexpr float longestSpringStep = 1.0f / 30;  // after a longer one a stiff spring would swing wider and wider

}  // namespace

// ---- Hits

void TWPiece::Hit(IHitResolver& resolver) {
    const HitCause cause = resolver.Hit().cause;
    if (cause == HitCause::Rainbow || cause == HitCause::Cluster) {
        const bool isRainbow = cause == HitCause::Rainbow;
        for (const Tile neighbour : GetTile().GetNeighboors())
            resolver.MarkHit(neighbour, isRainbow ? HitCause::RainbowSplash : HitCause::ClusterSplash, 0.2f);
        resolver.QueueAnimation(isRainbow ? AnimateRainbowPop() : AnimatePop());
        resolver.MarkForRemoval();
    } else if (cause == HitCause::Power) {
        resolver.QueueAnimation(AnimateHide());
        resolver.MarkForRemoval();
    }
}

bool TWPiece::RemovableAfterClusters() const {
    for (const Tile neighbour : GetTile().GetNeighboors()) {
        const TWPiece* piece = neighbour.MainPiece();
        if (piece && IsExactly<SpikePiece>(*piece)) return true;
    }
    return false;
}

void TWPiece::RemoveAfterClustersIfAble(ResolveState& state) {
    if (!RemovableAfterClusters()) return;
    IHitResolver& resolver = state.CreatePieceResolver(*this);
    resolver.MarkForRemoval(0, 0);
    resolver.QueueAnimation(AnimatePop());
}

// ---- Animations

SpawnedEffect* TWPiece::SpawnEffectHere(const char* name, bool isOverlay) const {
    SpawnedEffect* effect =
        EffectPool::Instance().SpawnEffect(name, Owner().Position(), Owner().Layer(), {GetMatchFlag()});
    if (effect && isOverlay) ZLayerExtension::AdjustTransform(ZLayer::EffectOverlay, effect->Owner());
    return effect;
}

Routine TWPiece::AnimatePop() {
    co_yield FiberAnimation::ScaleTransform(&Owner(), vec3(1), vec3(1.3f), Curve(), 0.1f);
    Owner().SetLocalScale(0);
    SpawnEffectHere("BubblePopSmoke");
    co_yield FiberHelper::Wait(0.1f);
}

Routine TWPiece::AnimateRainbowPop() {
    if (const Handle paint = dynamic_cast<PaintballPieceEffect*>(SpawnEffectHere("PaintballPieceEffect"))) {
        while (paint && !paint->IntroDone()) co_yield NextFrame{};
    }
    co_yield FiberAnimation::ScaleTransform(&Owner(), Owner().LocalScale(), vec3(0), Curve(), 0.2f);
    Owner().SetLocalScale(0);
    co_yield FiberHelper::Wait(0.6f);
}

Routine TWPiece::AnimateHide() {
    co_yield FiberAnimation::ScaleTransform(&Owner(), Owner().LocalScale(), vec3(0), Curve(), 0.2f);
    Owner().SetActive(false);
}

// ---- The spring

void TWPiece::AlignToTile() {
    Piece::AlignToTile();
    restingPos = Owner().LocalPosition();
    velocity = vec3(0);
    doSpring = false;
}

void TWPiece::TakenFromPool() {
    Piece::TakenFromPool();
    if (auto* sprite = Owner().GetInTree<UISprite>()) sprite->SetColor(Color::white);
    doSpring = false;
}

void TWPiece::ActivateSpring(vec3 otherWorldPosition, float force) {
    if (!CanMoveBySpring()) return;
    const vec3 way = otherWorldPosition - Owner().Position();
    const float length = glm::length(way);
    if (length > 0)
        Owner().SetLocalPosition(restingPos - way / length * force * LevelVisuals::Instance().piecesSpringForce);
    doSpring = true;
}

void TWPiece::Tick() {
    if (!doSpring || TileIndex() < 0 || !CanMoveBySpring()) return;
    const auto& visuals = LevelVisuals::Instance();
    const vec3 position = Owner().LocalPosition();
    const vec3 pull = restingPos - position - velocity * visuals.piecesSpringFriction;
    const float seconds = std::min(Time::Delta(), longestSpringStep);
    velocity += pull * seconds * visuals.piecesSpringCoefficient;
    Owner().SetLocalPosition(position + velocity * seconds);
    if (glm::length(pull) < 1 && glm::length(velocity) < 1) doSpring = false;
}
