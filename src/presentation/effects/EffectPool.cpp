#include "presentation/EffectPool.h"

#include <algorithm>

#include "engine/assets/Resources.h"

EffectPool& EffectPool::Instance() {
    static EffectPool pool;
    return pool;
}

SceneObject& EffectPool::PoolObject() {
    if (!poolObject) {
        poolObject = &SceneObject::Create("[EffectPool]");
        poolObject->SurviveSceneChanges();
        pool = std::make_unique<ObjectPool>(*poolObject);
        runningEffects.clear();
        spawnCounterPerName.clear();
        spawnedEffectsCounter = 0;
    }
    return *poolObject;
}

void EffectPool::Preload() {
    PoolObject();
    nameToPrefab.clear();
    for (const std::string& path : Resources::ListTemplates()) {
        if (!path.starts_with("Effects/")) continue;
        SceneObject* original = Resources::LoadTemplate(path);
        const auto* effect = original ? original->Get<SpawnedEffect>() : nullptr;
        if (!effect) continue;
        nameToPrefab[path.substr(path.rfind('/') + 1)] = original;
        pool->Preload(*original, effect->PrewarmAmount);
    }
}

SpawnedEffect* EffectPool::SpawnEffect(const std::string& name, vec3 position, int layer, EffectParameters parameters) {
    const auto original = nameToPrefab.find(name);
    if (original == nameToPrefab.end() || !original->second) return nullptr;
    PoolObject();
    SceneObject& object = pool->Spawn(*original->second);
    object.SetName(name);
    object.SetParent(poolObject.Get());
    object.SetPosition({position.x, position.y, placementInWorldZ - 0.1f * static_cast<float>(spawnedEffectsCounter)});
    object.SetLocalRotation(original->second->LocalRotation());
    object.SetLocalScale(original->second->LocalScale());
    object.SetLayerOfTree(layer);
    auto& effect = object.Need<SpawnedEffect>();
    // Counted first, since an effect may end in its first step.
    spawnedEffectsCounter += effect.SpawnCountingEnabled();
    ++spawnCounterPerName[name];
    runningEffects.push_back(&effect);
    effect.StartEffect(true, std::move(parameters));
    EffectSpawned.Raise(name, effect);
    return &effect;
}

void EffectPool::DespawnEffect(SpawnedEffect& effect) {
    const auto found = std::ranges::find(runningEffects, &effect, &Handle<SpawnedEffect>::Get);
    if (found == runningEffects.end()) return;
    runningEffects.erase(found);
    spawnedEffectsCounter -= effect.SpawnCountingEnabled();
    --spawnCounterPerName[effect.Owner().Name()];
    for (auto* part : effect.Owner().GetAllInTree<SpawnedEffect>(true)) part->Despawned();
    effect.Owner().SetParent(poolObject.Get());
    pool->Despawn(effect.Owner());
}

// Those that went with their scene need no word of farewell.
void EffectPool::TerminateAllRunningEffects() {
    while (!runningEffects.empty()) {
        const auto effect = runningEffects.front();
        if (effect) effect->Terminate();
        if (!runningEffects.empty() && runningEffects.front() == effect) runningEffects.erase(runningEffects.begin());
    }
    spawnedEffectsCounter = 0;
    spawnCounterPerName.clear();
}

Routine EffectPool::WaitForNoEffectWithNamePlaying(std::string name) {
    while (spawnCounterPerName[name] > 0) co_yield NextFrame{};
}
