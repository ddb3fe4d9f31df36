#pragma once

#include <vector>

#include "base/Event.h"
#include "levels/PieceId.h"
#include "ui/NestedEnabler.h"

class LevelSession;

// The player's balls: how many are left, the one in the cannon, and those that wait behind it. New ones are the level's
// first balls, then drawn; a colour that left the board leaves the queue too.
class GameBallQueue {
public:
    enum class TripleQueueModification : int { Blink = 0 };

    void Initialize(int startWithNumberOfBalls, LevelSession& session);

    // The balls in their slots; an empty slot holds the empty id. The ball in the cannon stays in the first one while
    // it flies, until the queue moves on.
    PieceId NextPieceToShoot, QueuedPiece, SecondQueuedPiece;
    int BallsLeft() const { return ballsLeft; }
    void SetBallsLeft(int count);

    void PutInQueue();  // moves all balls forward by one slot
    void ConsumeTopBall() { SetBallsLeft(ballsLeft - 1); }
    void ModifyBallsLeft(int amount, bool waitForResult);  // also fills empty slots at once
    void StealBalls(int amount);                           // never below 0
    void SwapQueuedPieces();
    NestedEnabler SwappingEnabled;

    // A third slot.
    bool HasTripleQueue = false;
    void ActivateTripleQueue();
    void DeactivateTripleQueue();  // takes effect once the next ball is loaded
    void ModifyTripleQueue(TripleQueueModification modification) { TripleQueueModified.Raise(modification); }

    Event<> QueueSwapped, TripleQueueActivated, TripleQueueDeactivated, BallsLeftChanged;
    Event<TripleQueueModification> TripleQueueModified;
    Event<bool> ExtraBallsGiven;     // tells whether to show them only after the turn
    Event<> NonMatchingBallChanged;  // the ball in the cannon is about to get another colour

private:
    struct Modifier {
        MatchFlag color;
        float factor = 1;  // the colour's chance grows as long as it isn't drawn
    };
    PieceId ProvideNewBallToQueue();
    PieceId GetRandomIdMatchingExistingPieces() const;
    void Age(MatchFlag drawn);
    void FillQueue();
    void ForceQueueToHaveRelevantColors();

    LevelSession* session = nullptr;
    std::vector<Modifier> spawnChanceModifiers;
    int ballsLeft = 0;
    Subscription pieceCleared, nextMovePrepared;
};
