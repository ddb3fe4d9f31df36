#pragma once

class LevelSession;

// A feature of the board that acts at the start of a level, after every turn and at its end, without being part of the
// rules of a turn. Every level has them all, whatever lies on its board.
class LogicModule {
public:
    virtual ~LogicModule() = default;
    virtual void Begin(LevelSession&) {}
    virtual void TurnCompleted(LevelSession&) {}
    virtual bool HasMovingPieces() const { return false; }  // whether pieces still move while the next turn may begin
    virtual void End(LevelSession&) {}
};
