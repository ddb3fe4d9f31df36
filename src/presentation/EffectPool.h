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

    // Of those that the level waits for.
    bool AnyEffectsPlaying() const { return CountPlaying() > 0; }
    Routine WaitForNoEffectWithNamePlaying(std::string name);
    Event<const std::string&, SpawnedEffect&> EffectSpawned;

    SceneObject& PoolObject();

private:
    static constexpr float placementInWorldZ = -10;

    // An effect may go with the object that it was hung on: then it plays no more.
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
