#pragma once

#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "base/Event.h"
#include "levelplay/board/Board.h"
#include "levelplay/board/TWPiece.h"

// What a piece that is hit can do about it. Every delay counts from the moment of the hit.
class IHitResolver {
public:
    virtual ~IHitResolver() = default;
    // The piece stays until the animation has ended.
    virtual void QueueAnimation(Routine animation, float delay = 0) = 0;
    virtual void MarkForRemoval(float delay = 0, int pointsOverride = -1) = 0;  // -1: the usual points of the piece
    virtual void MarkForReplacement(const PieceId& newId, float delay = 0) = 0;
    virtual void MarkHit(Tile tile, HitCause cause, float delay = 0) = 0;  // hits another tile
    virtual const HitMark& Hit() const = 0;
    virtual void QueueEffect(Routine effect, float delay = 0) = 0;  // the piece doesn't wait for it
    virtual bool IsOnlyAsking() const { return false; }  // true when only the hits are wanted, and nothing may be shown
};

// All changes of a board go through here. Hits are marked first; applying them lets each hit piece answer, which may
// mark more, until none are left. Then all that was asked for takes place along one line of time, piece by piece side
// by side.
class ResolveState : public std::enable_shared_from_this<ResolveState> {
public:
    explicit ResolveState(Board& board) : board(board) {}

    Board& board;
    Event<TWPiece&, int, const HitMark&> PieceRemoved;  // the piece, its points, and the hit
    Event<TWPiece&> PieceReplaced;                      // the piece that goes
    Event<const std::vector<HitMark>&> AllHitsApplied;  // once an application, with the hits that pieces made

    // The pieces that the shots of the turn placed, in the order in which they arrived.
    struct NewPiece {
        Tile tile;
        TWPiece* piece;
    };
    std::vector<NewPiece> newPiecePerTile;
    bool HasNewPieceAt(Tile tile) const;

    // Hits the pieces of a tile from the topmost down, as far as these let the hit through.
    void MarkHit(Tile tile, HitCause cause, float delay = 0, TWPiece* overridingCauser = nullptr);
    bool IsPieceMarkedForRemoval(const Piece& piece) const;
    // For pieces that go without a hit.
    IHitResolver& CreatePieceResolver(TWPiece& piece);

    int streakMultiplier = 1;  // of the points of all that goes
    // The points of all pieces that are still on their way out, after multiplication.
    int PointsToCome() const;

    // Applies all marks and waits until everything has happened. The callback is told before anything moves.
    Routine ApplyAllHits(Callback beforeAnimations = {});

private:
    class PieceResolver;
    PieceResolver& ResolverOf(TWPiece& piece);
    void ApplyMarkedHits(const std::vector<HitMark>& hits);
    void Reset();

    HitMark currentHit;
    std::vector<HitMark> currentMarkedHits;
    std::vector<std::shared_ptr<PieceResolver>> pieceInfos;  // in order of creation
    std::unordered_map<const Piece*, PieceResolver*> infoOfPiece;
};
