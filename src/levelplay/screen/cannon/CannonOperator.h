#pragma once

#include <string>

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/screen/LevelComponent.h"

// The captain, who throws the balls. He leans with the aim, worries when few balls are left, and dances when all are
// saved. The first part of a ball's flight is his: it leaves his hands and comes onto the line of the shot.
class CannonOperator : public LevelComponent {
public:
    static void Describe(Description<CannonOperator>& type);

    void OnWaterHit();  // the ink of a death piece
    void Cheer();       // for a great shot, unless he has something to do
    bool IsSad() const { return session->BallQueue().BallsLeft() < 6; }

    Handle<GameCannon> cannon;
    Handle<SceneObject> ballBone;  // his hands; what lies below is the ball that he holds
    Handle<SkeletalAnimation> catSkeleton;
    Curve throwCurve;
    bool DisableDanceAnimation = false;

protected:
    void LevelBegins() override;
    void LevelEnds() override;

private:
    void PlayIdle() { catSkeleton->PlayAnimation(0, IsSad() ? "Idle_sad" : "Idle", true); }
    void MoodMayHaveChanged();
    void Weep(bool isWeeping);  // whatever else he does
    void StartAiming(GameCannon::AimingState& aim);
    void EndAiming();
    void LeanWithAim();
    void SetHeldBallVisible(bool isVisible) const;
    Routine Throw();
    Routine PutOnGoggles();

    Routine MovePiece(int segment, TWPiece& piece, vec3 from, vec3 to, float speed);
    Routine Fly(TWPiece* piece, vec3 from, vec3 to, float speed);
    Routine FlyThreeway(TWPiece* piece, vec3 from, vec3 to, float speed, bool isRebound);
    Routine StayInHand(TWPiece* piece) const;
    static Routine SquashAtWall(TWPiece* piece);

    GameCannon::AimingState* aimingState = nullptr;
    float lean = 0;  // -1 to the left, 1 to the right
    bool wasSad = false, wasWeeping = false;
    Fiber& throwFiber = AddFiber();
    Subscription mood, pose;
};
