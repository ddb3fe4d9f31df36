#include "levelplay/board/EndlessBoard.h"

#include "base/Errors.h"
#include "levelplay/session/LevelSession.h"

EndlessBoard::EndlessBoard(LevelSession& session)
    : GameBoard(session), session(session), level(std::dynamic_pointer_cast<const EndlessLevel>(session.Asset())) {
    if (!level) Fail("this level has an end");
    session.Turn().PanningToBottomCompleted = [this] { return AfterTurn(); };
}

void EndlessBoard::BuildLevel() {
    GameBoard::BuildLevel();
    SpawnEndlessBlocks();
}

bool EndlessBoard::ShouldSpawnEndlessBlocks() const {
    return Root().LocalPosition().y < ENDLESS_CHALLENGE_SPAWN_THRESHOLD * Root().LocalScale().y;
}

void EndlessBoard::SpawnEndlessBlocks() {
    const auto tiles = level->DrawBlocks();
    MovePiecesDown(static_cast<int>(tiles.size()) / Topology().NumTilesInTwoRows() * 2);
    SetupPiecesFromLevel(tiles);
    RowsCameOnTop();
}

Routine EndlessBoard::AfterTurn() {
    if (ShouldSpawnEndlessBlocks()) {
        while (session.Turn().PiecesAreMoving()) co_yield NextFrame{};
        SpawnEndlessBlocks();
    }
    co_yield TurnEnded();
}
