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
    // For each new scene: all templates, each with the copies that it wants in store.
    void Preload();

    // On top of the effects that already run; the z of the place does not count. Null when there is no such effect.
    SpawnedEffect* SpawnEffect(const std::string& name, vec3 position, int layer, EffectParameters parameters = {});
    void DespawnEffect(SpawnedEffect& effect);
    void TerminateAllRunningEffects();

    bool AnyEffectsPlaying() const { return spawnedEffectsCounter > 0; }
    Routine WaitForNoEffectWithNamePlaying(std::string name);
    Event<const std::string&, SpawnedEffect&> EffectSpawned;

    SceneObject& PoolObject();

private:
    static constexpr float placementInWorldZ = -10;

    Handle<SceneObject> poolObject;
    std::unique_ptr<ObjectPool> pool;
    std::map<std::string, Handle<SceneObject>> nameToPrefab;
    std::map<std::string, int> spawnCounterPerName;
    std::vector<Handle<SpawnedEffect>> runningEffects;
    int spawnedEffectsCounter = 0;
};
