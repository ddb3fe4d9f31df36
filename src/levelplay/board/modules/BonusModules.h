#pragma once

#include <memory>

#include "base/Event.h"
#include "levelplay/board/LogicModule.h"

class TWPiece;

// Every so many turns, whatever levels they belong to, one plain bubble of the next level hides a present.
class BonusDropModule final : public LogicModule {
public:
    void Begin(LevelSession& session) override;
    void TurnCompleted(LevelSession& session) override;
};

// The player gets the present when its bubble goes, also when it falls.
class BonusCollectModule final : public LogicModule {
public:
    void Begin(LevelSession& session) override;
    void End(LevelSession&) override { pieceCleared.End(); }

private:
    void Collect(LevelSession& session, const TWPiece& piece);

    Subscription pieceCleared;
    std::shared_ptr<char> life = std::make_shared<char>();  // effects may outlast the level
};
