#pragma once

#include "engine/app/Time.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Random.h"

// Lets a picture flicker: the texture of the renderer on the same object jumps about. All others who use the same
// material flicker, too.
class StoryStaticEffect final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Field("randomEvery", &StoryStaticEffect::randomEvery)
            .Field("randomScrollOffset", &StoryStaticEffect::randomScrollOffset);
    }

protected:
    void Update() override {
        timer -= Time::Delta();
        const auto* renderer = Get<MeshRenderer>();
        if (timer >= 0 || !renderer || renderer->materials.empty() || !renderer->materials[0]) return;
        timer = randomEvery;
        renderer->materials[0]->textureOffset = randomScrollOffset * vec2(GlobalRandom::Value(), GlobalRandom::Value());
    }

private:
    float randomEvery = 0.1f, timer = 0;  // seconds
    vec2 randomScrollOffset{1};           // how far it jumps, in textures
};
