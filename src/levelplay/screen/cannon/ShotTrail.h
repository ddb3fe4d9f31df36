#pragma once

#include "engine/particles/ParticleSystem.h"
#include "levelplay/screen/LevelComponent.h"

// Fading discs behind a ball in flight, so that the eye can follow it. The balls of the cats draw their own trails.
class ShotTrail : public LevelComponent {
public:
    static void Describe(auto& type) {
        type.template Extends<LevelComponent>().Field("particles", &ShotTrail::particles);
    }

    Handle<ParticleSystem> particles;

protected:
    void LevelBegins() override;
    void LevelEnds() override { particles->Clear(); }
    void Update() override;

private:
    void Follow();

    Handle<SceneObject> ball;
};
