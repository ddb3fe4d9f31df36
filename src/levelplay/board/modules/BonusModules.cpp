#include "levelplay/board/modules/BonusModules.h"

#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelServices.h"
#include "levelplay/session/LevelSession.h"
#include "presentation/EffectPool.h"
#include "runtime/Random.h"

void BonusDropModule::Begin(LevelSession& session) {
    IBonusDrops& drops = *session.Services().bonusDrops;
    if (!drops.CanSpawnItem() || session.IsTutorial()) return;
    drops.ResetMoves();
    GameBoard& board = session.Turn().Board();
    auto candidates = board.FindAllWithPieceClass<NormalPiece>();
    std::erase_if(candidates, [](Tile tile) { return !tile.GetPiece()->IsBasicPiece(); });
    if (candidates.empty()) return;
    const Tile tile = PickRandom(candidates);
    const MatchFlag color = tile.GetPiece()->GetMatchFlag();
    board.DespawnPiece(*tile.GetPiece());
    board.SpawnPieceAt(tile.Index, {"BonusPiece", color});
}

void BonusDropModule::TurnCompleted(LevelSession& session) { session.Services().bonusDrops->MarkMove(); }

void BonusCollectModule::Collect(LevelSession& session, const TWPiece& piece) {
    IBonusDrops& drops = *session.Services().bonusDrops;
    drops.CollectDrop();
    ++session.Stats().PresentsCollected;
    SpawnedEffect* effect = EffectPool::Instance().SpawnEffect(
        "BonusPieceCollectedEffect", vec3(0), piece.Owner().Layer(),
        {piece.GetMatchFlag(), piece.Owner().Position(), drops.GetMessage(), drops.GetProgress()});
    if (!effect) return;
    // The player waits until the present has arrived.
    session.SetPlayersHandsFree(false);
    effect->onFinished = [&session, alive = std::weak_ptr(life)] {
        if (!alive.expired()) session.SetPlayersHandsFree(true);
    };
}

void BonusCollectModule::Begin(LevelSession& session) {
    pieceCleared = session.Turn().PieceCleared.Subscribe([this, &session](TWPiece& piece, int, const HitMark&) {
        if (IsExactly<BonusPiece>(piece)) Collect(session, piece);
    });
}
