#pragma once

#include <unordered_map>
#include <vector>

#include "levelplay/board/LogicModule.h"
#include "levels/PieceId.h"

// Gives every morph bubble its next colour after each turn. Each tile has an order of its own, so that neighbours don't
// change in step.
class MorphModule final : public LogicModule {
public:
    void TurnCompleted(LevelSession& session) override;

private:
    MatchFlag NextColor(const LevelSession& session, int tile, MatchFlag current);

    std::unordered_map<int, std::vector<MatchFlag>> cyclesForPieces;  // by tile
};
