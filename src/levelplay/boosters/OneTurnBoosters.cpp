#include "levelplay/boosters/OneTurnBoosters.h"

#include <algorithm>

#include "levelplay/screen/GameView.h"
#include "presentation/CameraShaker.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/UIViewManager.h"

namespace {

bool IsOn(LevelSession& session, InventoryItem booster) {
    return booster == InventoryItem::BoosterShield     ? session.ShieldActive()
           : booster == InventoryItem::BoosterSuperAim ? session.Cannon()->HasSuperAim
                                                       : session.BallQueue().HasTripleQueue;
}

void SwitchOff(LevelSession& session, InventoryItem booster) {
    if (!IsOn(session, booster)) return;
    if (booster == InventoryItem::BoosterShield)
        session.DeactivateShield();
    else if (booster == InventoryItem::BoosterSuperAim)
        session.Cannon()->DeactivateSuperAim();
    else
        session.BallQueue().DeactivateTripleQueue();
}

// Lets the booster's picture blink, which tells the player that it ends soon.
void Blink(LevelSession& session, InventoryItem booster) {
    if (booster == InventoryItem::BoosterShield)
        session.ModifyShield(LevelSession::ShieldModification::Blink);
    else if (booster == InventoryItem::BoosterSuperAim)
        session.Cannon()->ModifySuperAim(GameCannon::SuperAimModification::Blink);
    else
        session.BallQueue().ModifyTripleQueue(GameBallQueue::TripleQueueModification::Blink);
}

bool Contains(const std::vector<InventoryItem>& boosters, InventoryItem booster) {
    return std::ranges::find(boosters, booster) != boosters.end();
}

}  // namespace

// ---- On the board

void BoosterPieceSpawnModule::Begin(LevelSession& session) {
    const LevelAsset& level = *session.Asset();
    std::vector<Name> kinds;
    if (level.enableOneTurnBoosterShield) kinds.emplace_back("ShieldBoosterPiece");
    if (level.enableOneTurnBoosterSuperaim) kinds.emplace_back("SuperaimBoosterPiece");
    if (level.enableOneTurnBoosterSuperqueue) kinds.emplace_back("SuperqueueBoosterPiece");
    if (level.amountOfOneTurnBoosters < 1 || kinds.empty()) return;
    GameBoard& board = session.Turn().Board();
    auto candidates = board.FindAllWithPieceClass<NormalPiece>();
    std::erase_if(candidates, [](Tile tile) { return !tile.GetPiece()->IsBasicPiece(); });
    Shuffle(candidates);
    candidates.resize(std::min(candidates.size(), static_cast<std::size_t>(level.amountOfOneTurnBoosters)));
    for (const Tile tile : candidates) {
        const MatchFlag color = tile.GetPiece()->GetMatchFlag();
        board.DespawnPiece(*tile.GetPiece());
        board.SpawnPieceAt(tile.Index, {PickRandom(kinds), color});
    }
}

// ---- For one turn

void BoosterPieceCollectModule::Begin(LevelSession& session) {
    subscriptions.push_back(
        session.Turn().PieceCleared.Subscribe([this, &session](TWPiece& piece, int, const HitMark& hit) {
            const auto* booster = dynamic_cast<BoosterPiece*>(&piece);
            if (booster && hit.cause != HitCause::Unknown) TryGiveOneTurnBooster(session, booster->Booster());
        }));
    // When something else switches the same booster on, it stays for the rest of the level: also one that the player
    // has bought to go on with this level, before the one from the bubble is given or while it is.
    const auto keep = [this](Event<>& activated, InventoryItem booster) {
        subscriptions.push_back(activated.Subscribe([this, booster] {
            if (std::erase(giveOneTurnBoosters, booster) == 0) std::erase(activeOneTurnBoosters, booster);
        }));
    };
    keep(session.ShieldActivated, InventoryItem::BoosterShield);
    keep(session.Cannon()->SuperAimActivated, InventoryItem::BoosterSuperAim);
    keep(session.BallQueue().TripleQueueActivated, InventoryItem::BoosterSuperQueue);
}

void BoosterPieceCollectModule::End(LevelSession&) {
    fiber->Terminate();
    subscriptions.clear();
}

bool BoosterPieceCollectModule::IsAPermanentBooster(LevelSession& session, InventoryItem booster) const {
    return IsOn(session, booster) && !Contains(activeOneTurnBoosters, booster);
}

void BoosterPieceCollectModule::TryGiveOneTurnBooster(LevelSession& session, InventoryItem booster) {
    if (!IsAPermanentBooster(session, booster) && !Contains(giveOneTurnBoosters, booster))
        giveOneTurnBoosters.push_back(booster);
}

void BoosterPieceCollectModule::TurnCompleted(LevelSession& session) {
    for (const InventoryItem& booster : std::exchange(activeOneTurnBoosters, {})) SwitchOff(session, booster);
    if (!giveOneTurnBoosters.empty()) fiber->Start(Give(&session));
}

// Gives the boosters when play goes on. After a victory that never happens, and after a loss only when the player
// continues. The pause would hide them, and couldn't be left meanwhile, so they wait for its end.
Routine BoosterPieceCollectModule::Give(LevelSession* session) {
    const Handle<GameView>& level = session->Screen;
    do co_yield NextFrame{};
    while (session->SessionState() != LevelSessionState::Playing ||
           (level && UIViewManager::Instance().IsCovered(level.Get())));
    const auto& useBooster = session->Services().steps.useBooster;
    while (!giveOneTurnBoosters.empty()) {
        const InventoryItem booster = giveOneTurnBoosters.front();
        activeOneTurnBoosters.push_back(booster);
        if (const GameView* screen = session->Screen.Get())
            EffectPool::Instance().SpawnEffect("OneTurnBoosterStampEffect", vec3(0), screen->Owner().Layer());
        if (useBooster) co_yield useBooster(booster.Text(), session->Screen);
        std::erase(giveOneTurnBoosters, booster);
    }
    for (const InventoryItem& booster : activeOneTurnBoosters) Blink(*session, booster);
}

// ---- The stamp

void OneTurnBoosterStampEffect::Describe(Description<OneTurnBoosterStampEffect>& type) {
    type.Extends<SpawnedEffect>().Field("stamp", &OneTurnBoosterStampEffect::stamp);
}

Routine OneTurnBoosterStampEffect::AnimationLogic(EffectParameters) {
    stamp->SetActive(false);
    co_yield FiberHelper::Wait(0.1f);
    stamp->SetActive(true);
    co_yield FiberHelper::RunParallel({FiberAnimation::RotateTransform(stamp, vec3(0, 0, -20), vec3(0), Curve(), 0.2f),
                                       FiberAnimation::ScaleTransform(stamp, vec3(8), vec3(1), Curve(), 0.2f)});
    co_yield CameraShaker::ShakeDecreasing(0.3f, 5, 20);
    co_yield FiberHelper::Wait(0.5f);
}
