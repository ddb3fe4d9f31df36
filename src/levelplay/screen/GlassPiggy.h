#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/skeleton/SkeletalAnimation.h"

// Shows in the puppet of the pig how full it is. Its coins come and go one after another.
class GlassPiggy final : public Component {
public:
    static void Describe(Description<GlassPiggy>& type);

    SkeletalAnimation& Puppet() const { return Owner().Need<SkeletalAnimation>(); }
    void SetFill(float share) { fill = share; }  // from 0 to 1

protected:
    void Created() override;
    void Update() override;

private:
    std::vector<std::string> coins;  // the parts of the puppet, from the lowest up
    float fill = 0, shown = 0;
};
