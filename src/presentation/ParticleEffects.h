// Effects that any template can use: particles that play once, or that follow something.
#pragma once

#include <string>
#include <vector>

#include "engine/particles/ParticleSystem.h"
#include "presentation/SpawnedEffect.h"
#include "runtime/Fiber.h"

// Plays particles once, and ends when the last one must have gone.
class ParticleEffect : public SpawnedEffect {
public:
    static void Describe(Description<ParticleEffect>& type);
    ParticleSystem* Particles() const { return particles.Get(); }

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
    float Play();  // tells in how many seconds the last one must have gone

private:
    Handle<ParticleSystem> particles;
};

// Leaves particles behind something that moves.
class ParticleTrailEffect : public SpawnedEffect {
public:
    static void Describe(Description<ParticleTrailEffect>& type);
    void SetFollowObject(SceneObject* object) { followObject = object; }
    void SetDuration(float seconds) { emissionDuration = seconds; }

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    float emissionDuration = 5;
    Handle<SceneObject> followObject;
};

// Spawns effects again and again, after pauses that differ.
class EffectSpawner : public Component {
public:
    struct Spawner {
        static void Describe(Description<Spawner>& type);
        std::string Effect;
        Handle<SceneObject> spawnLocation;
        float minFrequency = 0, maxFrequency = 0;  // the shortest and the longest pause, in seconds
    };
    static void Describe(Description<EffectSpawner>& type);

protected:
    void Started() override;
    void Update() override;
    void Disabled() override;

private:
    using Effects = std::vector<Handle<SpawnedEffect>>;
    Routine Spawn(std::size_t index);

    std::vector<Spawner> spawners;
    std::vector<std::shared_ptr<Fiber>> fibers;
    std::vector<Effects> spawnedEffects;  // that still run, by spawner
};
