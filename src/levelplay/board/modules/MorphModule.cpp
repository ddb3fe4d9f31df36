#include "levelplay/board/modules/MorphModule.h"

#include <algorithm>

#include "levelplay/board/PieceReference.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelSession.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "runtime/Random.h"

namespace {

// Makes the bubble jump to show its new colour. It may be shot off the board meanwhile.
Routine Animate(PieceReference<MorphPiece> morph) {
    co_yield FiberAnimation::Animate(0.2f, [morph](float t) {
        if (MorphPiece* piece = morph.Get()) piece->Owner().SetLocalScale(1.5f - 0.5f * t);
    });
}

}  // namespace

void MorphModule::TurnCompleted(LevelSession& session) {
    const auto tiles = session.Turn().Board().FindAllWithPieceClass<MorphPiece>();
    if (tiles.empty()) return;
    SoundDatabase::Instance().morphBubbleChange.Play();
    for (const Tile tile : tiles) {
        auto& piece = static_cast<MorphPiece&>(*tile.GetPiece());
        piece.UpdateMatchFlag(NextColor(session, tile.Index, piece.GetMatchFlag()));
        FiberCtrl::Pool().Run(Animate(&piece));
    }
}

// A colour that isn't in the cycle goes on with the first; without any colours it stays.
MatchFlag MorphModule::NextColor(const LevelSession& session, int tile, MatchFlag current) {
    const auto [entry, isNew] = cyclesForPieces.try_emplace(tile);
    auto& cycle = entry->second;
    if (isNew) {
        cycle = session.GetSpawnColors();
        Shuffle(cycle);
    }
    if (cycle.empty()) return current;
    const auto found = std::ranges::find(cycle, current);
    return found == cycle.end() || found + 1 == cycle.end() ? cycle.front() : found[1];
}
