#include "levelplay/board/ResolveState.h"

#include <algorithm>

#include "runtime/FiberHelper.h"

namespace {

Routine RunAt(float time, Routine routine) {
    co_yield FiberHelper::Wait(time);
    co_yield routine;
}

}  // namespace

class ResolveState::PieceResolver final : public IHitResolver {
public:
    PieceResolver(TWPiece& piece, ResolveState& state) : piece(piece), state(state), replacementId(piece.TypeId()) {}

    void QueueAnimation(Routine animation, float delay) override {
        pieceAnimations.push_back(RunAt(state.currentHit.time + delay, std::move(animation)));
    }
    void QueueEffect(Routine effect, float delay) override {
        effectAnimations.push_back(RunAt(state.currentHit.time + delay, std::move(effect)));
    }
    void MarkHit(Tile tile, HitCause cause, float delay) override { state.MarkHit(tile, cause, delay); }
    const HitMark& Hit() const override { return state.currentHit; }

    void MarkForRemoval(float delay, int pointsOverride) override {
        pointsForRemoval = pointsOverride >= 0 ? pointsOverride : piece.PointsForRemoving();
        hitCausingRemoval = state.currentHit;
        MarkForReplacement(PieceId::Empty, delay);
    }
    void MarkForReplacement(const PieceId& newId, float delay) override {
        if (IsForRemoval()) return;
        replacementId = newId;
        pieceAnimations.push_back(FiberHelper::Wait(state.currentHit.time + delay));
    }

    bool IsForRemoval() const { return replacementId == PieceId::Empty; }
    int PointsToCome() const { return pointsForRemoval; }
    std::vector<Routine>& EffectAnimations() { return effectAnimations; }

    Routine Execute() {
        if (!pieceAnimations.empty()) co_yield FiberHelper::RunParallel(std::move(pieceAnimations));
        Board& board = state.board;
        if (IsForRemoval()) {
            piece.SetTileIndex(-1);
            state.PieceRemoved.Raise(piece, std::exchange(pointsForRemoval, 0), hitCausingRemoval);
            board.DespawnPiece(piece);
        } else if (replacementId != piece.TypeId()) {
            const int tile = piece.TileIndex();
            state.PieceReplaced.Raise(piece);
            board.DespawnPiece(piece);
            board.SpawnPieceAt(tile, replacementId);
        }
    }

private:
    TWPiece& piece;
    ResolveState& state;
    PieceId replacementId;
    std::vector<Routine> pieceAnimations, effectAnimations;
    HitMark hitCausingRemoval;
    int pointsForRemoval = 0;
};

bool ResolveState::HasNewPieceAt(Tile tile) const {
    return std::ranges::find(newPiecePerTile, tile, &NewPiece::tile) != newPiecePerTile.end();
}

bool ResolveState::IsPieceMarkedForRemoval(const Piece& piece) const {
    const auto found = infoOfPiece.find(&piece);
    return found != infoOfPiece.end() && found->second->IsForRemoval();
}

IHitResolver& ResolveState::CreatePieceResolver(TWPiece& piece) {
    const auto made = std::make_shared<PieceResolver>(piece, *this);
    const auto [entry, isNew] = infoOfPiece.try_emplace(&piece, made.get());
    if (isNew) {
        pieceInfos.push_back(made);
    } else {
        *std::ranges::find(pieceInfos, entry->second, &std::shared_ptr<PieceResolver>::get) = made;
        entry->second = made.get();
    }
    return *made;
}

ResolveState::PieceResolver& ResolveState::ResolverOf(TWPiece& piece) {
    const auto found = infoOfPiece.find(&piece);
    return found != infoOfPiece.end() ? *found->second : static_cast<PieceResolver&>(CreatePieceResolver(piece));
}

void ResolveState::MarkHit(Tile tile, HitCause cause, float delay, TWPiece* overridingCauser) {
    for (Piece* lying : tile.Pieces()) {
        auto* piece = static_cast<TWPiece*>(lying);
        if (IsPieceMarkedForRemoval(*piece)) continue;
        const HitMark mark{piece, cause, overridingCauser ? overridingCauser : currentHit.piece,
                           currentHit.time + delay};
        if (std::ranges::find(currentMarkedHits, mark) == currentMarkedHits.end()) currentMarkedHits.push_back(mark);
        if (piece->BlockHitsOnPiecesUnderneath()) break;
    }
}

void ResolveState::ApplyMarkedHits(const std::vector<HitMark>& hits) {
    for (const HitMark& hit : hits) {
        PieceResolver& resolver = ResolverOf(*hit.piece);
        currentHit = hit;
        hit.piece->Hit(resolver);
    }
    currentHit = {};
}

int ResolveState::PointsToCome() const {
    int points = 0;
    for (const auto& resolver : pieceInfos) points += resolver->PointsToCome();
    return points * streakMultiplier;
}

Routine ResolveState::ApplyAllHits(Callback beforeAnimations) {
    std::vector<HitMark> allHits;
    for (int pass = 0; pass < 100 && !currentMarkedHits.empty(); ++pass) {
        ApplyMarkedHits(std::exchange(currentMarkedHits, {}));
        allHits.insert(allHits.end(), currentMarkedHits.begin(), currentMarkedHits.end());
    }
    if (beforeAnimations) beforeAnimations();
    AllHitsApplied.Raise(allHits);

    std::vector<Routine> routines;
    for (const auto& resolver : pieceInfos) {
        routines.push_back(resolver->Execute());
        for (Routine& effect : resolver->EffectAnimations()) routines.push_back(std::move(effect));
    }
    co_yield FiberHelper::RunParallel(std::move(routines));
    Reset();
}

void ResolveState::Reset() {
    currentMarkedHits.clear();
    pieceInfos.clear();
    infoOfPiece.clear();
    currentHit = {};
}
