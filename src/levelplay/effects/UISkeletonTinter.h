#pragma once

#include "engine/scene/NeedsComponent.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/session/LevelVisuals.h"

// Gives a puppet the tint that all puppets of a level have.
class UISkeletonTinter final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().With(NeedsComponent{&TypeOf<SkeletalAnimation>()});
    }

protected:
    void Enabled() override {
        Owner().Need<SkeletalAnimation>().SetColor(LevelVisuals::Instance().GameSkeletonTintColor);
    }
};
