#pragma once

#include "base/Curve.h"
#include "presentation/SpawnedEffect.h"
#include "ui/UILabel.h"

// Says at the beginning of a level that a run of wins brings boosters.
class HotStreakEffect final : public SpawnedEffect {
public:
    static void Describe(Description<HotStreakEffect>& type);

    Handle<UILabel> label;
    Curve scale, drift, fade;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};
