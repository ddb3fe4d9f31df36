#include "presentation/EffectPool.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/assets/Resources.h"

EffectPool& EffectPool::Instance() {
    static EffectPool pool;
    return pool;
}

SceneObject& EffectPool::PoolObject() {
    if (!poolObject) {
        poolObject = &SceneObject::Create("[EffectPool]").SurviveSceneChanges();
        pool = std::make_unique<ObjectPool>(*poolObject);
        runningEffects.clear();
    }
    return *poolObject;
}

void EffectPool::Preload() {
    PoolObject();
    nameToPrefab.clear();
    for (const std::string& path : Resources::ListTemplates("Effects/")) {
        SceneObject* original = Resources::LoadTemplate(path);
        const auto* effect = original ? original->Get<SpawnedEffect>() : nullptr;
        if (!effect) continue;
        nameToPrefab[path.substr(path.rfind('/') + 1)] = original;
        pool->Preload(*original, effect->PrewarmAmount);
    }
}

SpawnedEffect* EffectPool::SpawnEffect(const std::string& name, vec3 position, int layer, EffectParameters parameters) {
    if (nameToPrefab.empty()) return nullptr;
    const auto [original, isUnknown] = nameToPrefab.try_emplace(name);
    if (isUnknown) Log::Warning("there is no effect '{}'", name);  // once
    if (!original->second) return nullptr;
    PoolObject();
    std::erase_if(runningEffects, [](const Running& running) { return !running.effect; });
    SceneObject& object = pool->Spawn(*original->second);
    object.SetName(name);
    object.SetParent(poolObject.Get());
    object.SetPosition({position.x, position.y, placementInWorldZ - 0.1f * static_cast<float>(CountPlaying())});
    object.SetLocalRotation(original->second->LocalRotation());
    object.SetLocalScale(original->second->LocalScale());
    object.SetLayerOfTree(layer);
    auto& effect = object.Need<SpawnedEffect>();
    runningEffects.push_back({&effect, name});  // added first, since an effect may end in its first step
    effect.StartEffect(true, std::move(parameters));
    EffectSpawned.Raise(name, effect);
    return &effect;
}

void EffectPool::DespawnEffect(SpawnedEffect& effect) {
    const auto found = std::ranges::find(runningEffects, Handle<SpawnedEffect>(&effect), &Running::effect);
    if (found == runningEffects.end()) return;
    runningEffects.erase(found);
    for (auto* part : effect.Owner().GetAllInTree<SpawnedEffect>(true)) part->Despawned();
    effect.Owner().SetParent(poolObject.Get());
    pool->Despawn(effect.Owner());
}

void EffectPool::TerminateAllRunningEffects() {
    while (!runningEffects.empty()) {
        const auto effect = runningEffects.front().effect;
        if (effect) effect->Terminate();
        if (!runningEffects.empty() && runningEffects.front().effect == effect)
            runningEffects.erase(runningEffects.begin());
    }
}

long EffectPool::CountPlaying() const {
    return std::ranges::count_if(runningEffects, [](const Running& running) {
        return running.effect && running.effect->SpawnCountingEnabled();
    });
}

Routine EffectPool::WaitForNoEffectWithNamePlaying(std::string name) {
    const auto isPlaying = [&](const Running& running) { return running.effect && running.name == name; };
    while (std::ranges::any_of(runningEffects, isPlaying)) co_yield NextFrame{};
}
