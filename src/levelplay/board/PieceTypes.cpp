#include "levelplay/board/PieceTypes.h"

#include <utility>

#include "engine/app/Time.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/board/PieceDatabase.h"
#include "levelplay/board/ResolveState.h"
#include "levelplay/board/SquidPiece.h"
#include "levelplay/boosters/OneTurnBoosters.h"
#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/UISprite.h"
#include "ui/ZSorter.h"

void RegisterPieceTypes() {
    TypeRegistry::Add(MakeTypeModule<PieceDatabase, PieceSpriteVisuals>("board"));
    RegisterPieces<NormalPiece, GoalPiece, RainbowPiece, PlusPiece, MinusPiece, FrozenPiece, CloudPiece, DeathPiece,
                   MetalPiece, SpikePiece, BonusPiece, FillPowerPiece, MorphPiece, SquidPiece, BumperPiece, LockPiece,
                   ChainPiece, InkPiece, ShieldBoosterPiece, SuperaimBoosterPiece, SuperqueueBoosterPiece>("pieces");
}

void GoalPiece::AfterBoardSetup(Board&) {
    auto* skeleton = Owner().GetInTree<SkeletalAnimation>();
    if (skeleton) skeleton->SetSkinName(matchColor.Text());
    if (const auto entry = skeleton ? skeleton->Current() : nullptr)
        entry->SetTime(GlobalRandom::Value() * entry->endTime);
}

// The piece is drawn in front of everything while it grows.
Routine PlusPiece::AnimatePop() {
    auto* sorter = Get<ZSorter>();
    const ZLayer before = sorter ? sorter->layer : ZLayer::BoardPiece;
    if (sorter) sorter->layer = static_cast<ZLayer>(15000);
    co_yield FiberAnimation::ScaleTransform(&Owner(), vec3(1), vec3(2), LevelVisuals::Instance().bigBubblePopScale, 0);
    Owner().SetLocalScale(0);
    SpawnEffectHere("BubblePopSmoke");
    if (sorter) sorter->layer = before;
}

void MorphPiece::UpdateMatchFlag(MatchFlag newColor) {
    matchColor = newColor;
    if (auto* sprite = Get<UISprite>()) sprite->SetSpriteName("morph" + newColor.Text());
}
void MorphPiece::TakenFromPool() {
    ColoredPiece::TakenFromPool();
    if (firstColor.IsAbsent()) firstColor = matchColor;
    UpdateMatchFlag(firstColor);
}

void FrozenPiece::Hit(IHitResolver& resolver) {
    const HitMark& hit = resolver.Hit();
    if (hit.cause == HitCause::Power) return TWPiece::Hit(resolver);
    if (hit.cause != HitCause::ClusterSplash && hit.cause != HitCause::RainbowSplash) return;
    const MatchFlag color = hit.causedBy ? hit.causedBy->GetMatchFlag() : MatchFlag::NotMatchable;
    if (color.IsEmpty()) return;
    resolver.MarkForReplacement({"NormalPiece", color});
    resolver.QueueAnimation(AnimateShatter());
}
Routine FrozenPiece::AnimateShatter() {
    SpawnEffectHere("IceExplode", true);
    co_return;
}

void CloudPiece::Hit(IHitResolver& resolver) {
    if (resolver.Hit().cause != HitCause::DirectHit) return TWPiece::Hit(resolver);
    resolver.MarkForRemoval();
    resolver.QueueAnimation(AnimateDandelionExplode());
}
Routine CloudPiece::AnimateDandelionExplode() {
    SpawnEffectHere("DandelionExplode", true);
    co_return;
}

void DeathPiece::Hit(IHitResolver& resolver) {
    if (resolver.Hit().cause != HitCause::DirectHit) return TWPiece::Hit(resolver);
    resolver.MarkForRemoval();
    resolver.QueueAnimation(AnimateSplatter());
}
Routine DeathPiece::AnimateSplatter() {
    SpawnEffectHere("InkSplatter");
    co_return;
}

void BumperPiece::SpawnedByBoard(Board&) {
    auto* sprite = Get<UISprite>();
    if (sprite && !spriteNames.empty()) sprite->SetSpriteName(PickRandom(spriteNames));
}

// ---- Attachments

void BindingPiece::SpawnedByBoard(Board&) { delayToAnimate = GlobalRandom::Value(); }

void BindingPiece::Tick() {
    TWPiece::Tick();
    if (delayToAnimate <= 0) return;
    delayToAnimate -= Time::Delta();
    if (delayToAnimate > 0) return;
    if (auto* skeleton = Owner().GetInTree<SkeletalAnimation>()) skeleton->PlayAnimation(0, "Idle", true);
}

Routine BindingPiece::RemovalAnimation(const char* fallEffect) {
    SpawnEffectHere("BubblePopSmoke");
    co_yield FiberHelper::Wait(0.1f);
    Owner().SetLocalScale(0);
    SpawnEffectHere(fallEffect);
    co_yield FiberHelper::Wait(0.1f);
}

void LockPiece::SpawnedByBoard(Board& board) {
    BindingPiece::SpawnedByBoard(board);
    hasTriggered = false;
}

void LockPiece::Hit(IHitResolver& resolver) {
    const HitCause cause = resolver.Hit().cause;
    if (hasTriggered || (cause != HitCause::Cluster && cause != HitCause::Power && cause != HitCause::Rainbow)) return;
    hasTriggered = true;
    const Direction line = StaticBoard()->Topology().ApproximateFromAngle(static_cast<float>(GetDirection()));
    BreakNeighboorChain(GetTile(), line, resolver, 1);
    BreakNeighboorChain(GetTile(), line.Opposite(), resolver, 1);
    resolver.QueueAnimation(RemovalAnimation("LockPieceFallEffect"));
    resolver.MarkForRemoval();
}

// Breaks the chains that lie along the line, up to the first tile without one.
void LockPiece::BreakNeighboorChain(Tile origin, Direction direction, IHitResolver& resolver, int step) {
    const Tile next = origin.GetNeighboor(direction);
    for (const Piece* piece : next.Pieces()) {
        if (!IsExactly<ChainPiece>(*piece)) continue;
        const int lies = ((piece->GetDirection() % 360) + 360) % 360;
        if (lies != direction.Value && lies != direction.Opposite().Value) continue;
        resolver.MarkHit(next, HitCause::Power, static_cast<float>(step) * 0.4f);
        return BreakNeighboorChain(next, direction, resolver, step + 1);
    }
}

void ChainPiece::Hit(IHitResolver& resolver) {
    const HitMark& hit = resolver.Hit();
    if (hit.cause != HitCause::Power || !hit.causedBy ||
        (!IsExactly<LockPiece>(*hit.causedBy) && !IsExactly<ChainPiece>(*hit.causedBy)))
        return;
    resolver.MarkForRemoval();
    resolver.QueueAnimation(RemovalAnimation("ChainPieceFallEffect"));
}

void InkPiece::Hit(IHitResolver& resolver) {
    const HitCause cause = resolver.Hit().cause;
    if (cause != HitCause::DirectHit && cause != HitCause::Power && cause != HitCause::RainbowSplash &&
        cause != HitCause::ClusterSplash)
        return;
    resolver.QueueAnimation(AnimatePop());
    resolver.MarkForRemoval();
}
Routine InkPiece::AnimatePop() {
    if (std::exchange(hasPopped, true)) co_return;  // its neighbours pop one after the other, and each hits it
    co_yield FiberAnimation::ScaleTransform(&Owner(), vec3(1), vec3(1.3f), Curve(), 0.1f);
    Owner().SetLocalScale(0);
    SpawnEffectHere("SquidLandEffect");
    co_yield FiberHelper::Wait(0.1f);
}
