#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/screen/cannon/CannonBallQueue.h"

// The umbrella over the captain's balls: as long as it is open, what would harm them lands on it.
class ShieldVisuals final : public LevelComponent {
public:
    static void Describe(Description<ShieldVisuals>& type);

protected:
    void LevelBegins() override;
    void LevelEnds() override;

private:
    Routine Appear();
    Routine Disappear();
    void Blink(bool isOn);
    void Caught(const char* effect);

    Handle<SceneObject> scaler, pieceTarget;
    Handle<SkeletalAnimation> skeleton;
    Handle<CannonBallQueue> ballQueue;
    Curve scaleCurve;
    bool isUp = false;
    Fiber& fiber = AddFiber();
};
