#pragma once

#include "base/Curve.h"
#include "presentation/SpawnedEffect.h"
#include "ui/UILabel.h"

// Tells the player at the beginning of a level that his run of wins brings boosters.
class HotStreakEffect final : public SpawnedEffect {
public:
    static void Describe(Description<HotStreakEffect>& type);

    Handle<UILabel> label;
    Curve scale, drift, fade;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};
