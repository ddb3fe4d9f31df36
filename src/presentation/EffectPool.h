#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Event.h"
#include "engine/scene/ObjectPool.h"
#include "presentation/SpawnedEffect.h"

// Shows the effects of a level by the names of their templates, in Resources/Effects, and knows which still run.
// Without a template, as in a run without pictures, nothing is shown.
class EffectPool {
public:
    static EffectPool& Instance();
    // Prepares the pool for a new scene: loads all templates, and makes as many copies of each as it asks for.
    void Preload();

    // Starts an effect, which is drawn in front of those that are running. The z of its place is ignored. Null when
    // there is no effect with this name.
    SpawnedEffect* SpawnEffect(const std::string& name, vec3 position, int layer, EffectParameters parameters = {});
    void DespawnEffect(SpawnedEffect& effect);
    void TerminateAllRunningEffects();

    // Whether an effect is running for which the level waits.
    bool AnyEffectsPlaying() const { return CountPlaying() > 0; }
    Routine WaitForNoEffectWithNamePlaying(std::string name);
    Event<const std::string&, SpawnedEffect&> EffectSpawned;

    SceneObject& PoolObject();

private:
    static constexpr float placementInWorldZ = -10;

    // An effect that was started. It may be destroyed together with the object to which it was attached, and then no
    // longer counts as running.
    struct Running {
        Handle<SpawnedEffect> effect;
        std::string name;
    };
    long CountPlaying() const;

    Handle<SceneObject> poolObject;
    std::unique_ptr<ObjectPool> pool;
    std::map<std::string, Handle<SceneObject>> nameToPrefab;
    std::vector<Running> runningEffects;
};
