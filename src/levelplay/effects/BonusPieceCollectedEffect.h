#pragma once

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "presentation/SpawnedEffect.h"
#include "ui/UILabel.h"

// A present that was collected: a fortune cookie flies to the middle, breaks, and shows its message: [colour, where the
// present was, message, how many there are]. One is shown at a time. Whoever lifts the finger has seen enough.
class BonusPieceCollectedEffect final : public SpawnedEffect {
public:
    static void Describe(Description<BonusPieceCollectedEffect>& type);

    Handle<SkeletalAnimation> skeleton;
    Handle<UILabel> label, counter;
    Handle<SceneObject> counterPivot;
    Curve counterScaleCurve;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Routine Cookie(vec3 start);
    static inline Handle<BonusPieceCollectedEffect> shown;
};
