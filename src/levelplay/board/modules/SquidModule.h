#pragma once

#include <memory>
#include <vector>

#include "base/Event.h"
#include "levelplay/board/LogicModule.h"
#include "levelplay/board/PieceReference.h"
#include "levelplay/board/SquidPiece.h"
#include "levelplay/board/Tile.h"
#include "runtime/FiberRunner.h"

class InkPiece;
class ResolveState;

// Leads the squids of a level. Those that are hit flee to ink nearby, or die where there is none; those that are left
// alone jump on after every turn and leave ink behind them. On the board each move is done at once, and only then seen.
class SquidModule final : public LogicModule {
public:
    void Begin(LevelSession& session) override;
    void TurnCompleted(LevelSession& session) override;
    void End(LevelSession& session) override;
    bool HasMovingPieces() const override { return !runner.IsDone(); }

private:
    void FindSquidsAtBoard();
    bool IsMarkedForRemoval(const Piece& piece) const;

    // Hits.
    void HitsMarked();
    std::vector<Tile> FindInkTiles() const;
    bool Retreat(SquidPiece& squid, std::vector<Tile>& inkTiles);  // true when it dies
    static Tile FindRetreatTile(const SquidPiece& squid, const std::vector<Tile>& inkTiles);
    void ShowPoints(const SquidPiece& squid, int points) const;
    static Routine RetreatJump(PieceReference<SquidPiece> squid, Tile target);
    static Routine Die(PieceReference<SquidPiece> squid);

    // Spreading ink.
    void SpreadInk(SquidPiece& squid, float delay);
    static Routine InkJump(PieceReference<SquidPiece> squid, PieceReference<InkPiece> ink, float delay);

    LevelSession* session = nullptr;
    std::vector<SquidPiece*> squidPieces;
    std::shared_ptr<const ResolveState> resolveState;  // of the last shot
    FiberRunner runner;
    std::vector<Subscription> subscriptions;
};
