#pragma once

#include "levelplay/board/GameBoard.h"
#include "levels/EndlessLevel.h"

class LevelSession;

// The board of an EndlessLevel. When a turn leaves little of it above the screen, other blocks come on top, and nobody
// sees a seam. Rows are counted from the first one that ever lay at the bottom, so a row keeps its number.
class EndlessBoard : public GameBoard {
public:
    explicit EndlessBoard(LevelSession& session);
    void BuildLevel() override;

protected:
    virtual void RowsCameOnTop() {}
    virtual Routine TurnEnded() { return {}; }  // the next shot, and the end of the run, wait for it

private:
    static constexpr float ENDLESS_CHALLENGE_SPAWN_THRESHOLD = 2000;  // above the screen, in units of the board

    bool ShouldSpawnNormalLevelTiles() const override { return false; }
    bool ShouldSpawnEndlessBlocks() const;
    void SpawnEndlessBlocks();
    Routine AfterTurn();

    LevelSession& session;
    std::shared_ptr<const EndlessLevel> level;
};
