#pragma once

#include <vector>

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "presentation/SpawnedEffect.h"
#include "ui/UIElement.h"

// The shark that comes when all cats help: it swims up to a bait where the ball landed, and then bites its way along
// the rows. It is the clock of that power too, since it knows from its own animation when it bites where.
class FinalPowerHitEffect final : public SpawnedEffect {
public:
    static constexpr float delayWithoutPicture = 2;

    static void Describe(Description<FinalPowerHitEffect>& type);

    // Moves the shark to the middle of the row on which the ball has landed. The bait stays where the ball is.
    void SetCenter(vec3 center);
    // How many seconds after the power was let loose the shark bites at this place. For places outside its area the
    // nearest one inside counts.
    float GetDelayFromWorldPos(vec3 place) const;

    // Finds out which bite comes nearest to each cell of its area, from so many moments of the frenzy.
    void CalculateCollisionDelays(int samples);

    Handle<SceneObject> baitPivot, sharkBaitLabel, sharkPivot;
    Handle<SceneObject> movementStart, movementEnd, frenzyStart, frenzyEnd, moveOut;  // its way
    Handle<SkeletalAnimation> sharkSkeleton;
    Handle<UIElement> collisionArea;
    vec2 biteOffset{0};  // from the head to where it bites
    Curve baitScaleCurve, movementCurve, moveToFrenzyCurve, frenzyCurve, moveOutCurve;
    float movementStartYPosWorld = -900, movementSpeed = 150;
    float baitRemoveTime = 2;  // after the shark has come
    float startPoppingDelay = 1;

protected:
    void EffectStarted(const EffectParameters&) override { baitPivot->SetLocalPosition(vec3(0)); }
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    static constexpr int gridWidth = 22, gridHeight = 21;
    int CellAt(vec3 place) const;
    vec2 CenterOf(int cell) const;
    Routine MoveShark();
    Routine AnimateShark();

    float movementDuration = 1;
    std::vector<float> normalizedCollisionDelays;  // by cell, row by row
};
