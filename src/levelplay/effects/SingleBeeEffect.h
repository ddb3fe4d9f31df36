#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "presentation/SpawnedEffect.h"

// A bee that appears over a tile, shakes itself, and flies up out of the level, swaying.
class SingleBeeEffect final : public SpawnedEffect {
public:
    static void Describe(Description<SingleBeeEffect>& type);

    float startDelay = 0;  // seconds, set right after spawning

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Handle<SkeletalAnimation> beeSkeleton;
};
