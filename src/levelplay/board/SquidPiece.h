#pragma once

#include "levelplay/board/TWPiece.h"

// Sits on a bubble and spreads ink. Hits only tell it what happened; where it flees to, whom it inks and whether it
// dies is decided by its module, for all squids together.
class SquidPiece final : public TWPiece {
public:
    enum class State : int { Idle = 0, Stunned = 1, DirectHit = 2, ClusterHit = 3, PowerHit = 4, Dead = 5 };

    static void Describe(auto& type) { type.template Extends<TWPiece>(); }
    int TileLayer() const override { return 3; }
    bool IsAttachment() const override { return true; }
    bool PreventFurtherClustering() const override { return true; }
    bool CanMoveBySpring() const override { return !IsJumping; }
    void SpawnedByBoard(Board& board) override;
    void Hit(IHitResolver& resolver) override;

    State CurrentState = State::Idle;
    vec2 RetreatDir{0};  // away from what hit it last
    float HitTime = 0;   // seconds from the landing of the ball to the hit
    bool IsJumping = false;
    unsigned Jumps = 0, Flights = 0;  // how many jumps it has begun, and in how many of them it has taken off

    void Laugh();
    void Dizzy();
    void Jump(float timeScale);
    void Hop(float timeScale);
    void Hurt();
    void Death();

private:
    // The idle animation follows PlayOnce.
    void PlayOnce(const char* animation, float timeScale = 1);
    void PlayLoop(const char* animation);
};
