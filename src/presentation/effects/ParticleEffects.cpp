/*
 * Runs particle effects as coroutines and spawns pooled effects at random intervals. A one-shot
 * effect plays its particles and lasts as long as the longest system; a trail emits for a set time
 * while following an object, then waits for its last particles. The spawner runs one fiber per
 * entry, steps them in its Update and keeps the live effects in a list per entry, which onFinished
 * shortens and Disabled empties.
 */
#include "presentation/ParticleEffects.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/UIElement.h"

void ParticleEffect::Describe(Description<ParticleEffect>& type) {
    type.Extends<SpawnedEffect>().Field("particles", &ParticleEffect::particles);
}

Routine ParticleEffect::AnimationLogic(EffectParameters) { co_yield FiberHelper::Wait(Play()); }

// Starts the particles and returns the seconds until the slowest system can be done: a delay of
// 0.5, a duration of 2 and a lifetime of 1 give 3.5. Without particles it returns 0.
float ParticleEffect::Play() {
    if (!particles) return 0;
    particles->Play();
    float longest = 0;
    for (const auto* system : particles->Owner().GetAllInTree<ParticleSystem>(true))
        longest = std::max(longest, system->StartDelay() + system->Duration() + system->StartLifetime());
    return longest;
}

void ParticleTrailEffect::Describe(Description<ParticleTrailEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("emissionDuration", &ParticleTrailEffect::emissionDuration)
        .Field("followObject", &ParticleTrailEffect::followObject);
}

Routine ParticleTrailEffect::AnimationLogic(EffectParameters) {
    const auto found = Owner().GetAllInTree<ParticleSystem>(true);
    // Handles instead of plain pointers, since a system can be destroyed while the routine waits
    // between frames.
    const std::vector<Handle<ParticleSystem>> systems(found.begin(), found.end());
    const auto setEmission = [&](bool isOn) {
        for (const auto& system : systems) {
            if (system) system->SetEmission(isOn);
        }
    };
    setEmission(false);
    co_yield NextFrame{};
    for (float timer = 0; timer < emissionDuration;) {
        timer += Time::Delta();
        if (followObject) Owner().SetPosition(followObject->Position());
        co_yield NextFrame{};
        setEmission(true);  // begins when the effect is at its place
    }
    setEmission(false);
    for (bool isAlive = true; isAlive;) {
        isAlive = std::ranges::any_of(systems, [](const auto& system) { return system && system->LiveCount() > 0; });
        co_yield NextFrame{};
    }
}

// ---- Effects of a place

void EffectSpawner::Spawner::Describe(Description<Spawner>& type) {
    type.Field("Effect", &Spawner::Effect)
        .Field("spawnLocation", &Spawner::spawnLocation)
        .Field("minFrequency", &Spawner::minFrequency)
        .Field("maxFrequency", &Spawner::maxFrequency);
}
void EffectSpawner::Describe(Description<EffectSpawner>& type) {
    type.Extends<Component>().Field("spawners", &EffectSpawner::spawners);
}

void EffectSpawner::Started() {
    // Comes before the fibers start, because Spawn uses its index into this list.
    spawnedEffects.resize(spawners.size());
    for (std::size_t i = 0; i < spawners.size(); ++i) {
        fibers.push_back(std::make_shared<Fiber>(*this));
        fibers.back()->Start(Spawn(i));
    }
}

void EffectSpawner::Update() {
    for (const auto& fiber : fibers) fiber->Step();
}

void EffectSpawner::Disabled() {
    for (Effects& effects : spawnedEffects) {
        // Takes the list out first, so that nothing that Terminate sets off can change it during
        // the loop.
        for (const auto& effect : std::exchange(effects, {})) {
            if (effect) effect->Terminate();
        }
    }
}

Routine EffectSpawner::Spawn(std::size_t index) {
    // The reference is held across waits, so spawners mustn't be resized while the fibers run.
    const Spawner& spawner = spawners[index];
    while (true) {
        // Waits one more frame, because a pause of 0 seconds would otherwise never let the game go on.
        co_yield FiberHelper::Wait(GlobalRandom::Range(spawner.minFrequency, spawner.maxFrequency));
        co_yield NextFrame{};
        if (!spawner.spawnLocation) continue;
        SceneObject& location = *spawner.spawnLocation;
        auto* effect = EffectPool::Instance().SpawnEffect(spawner.Effect, vec3(0), location.Layer());
        if (!effect) continue;
        effect->Owner().SetPosition(location.Position());
        const auto* size = location.Get<UIElement>();
        auto* element = effect->Owner().Get<UIElement>();
        if (size && element) element->SetSizeAndDoLayout(size->Size());
        spawnedEffects[index].push_back(effect);
        // StartEffect clears onFinished, so it can be set only after the effect was spawned.
        effect->onFinished = [this, index, effect = Handle<SpawnedEffect>(effect)] {
            std::erase(spawnedEffects[index], effect);
        };
    }
}
