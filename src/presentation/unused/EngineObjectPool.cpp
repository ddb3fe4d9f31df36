#include "presentation/unused/EngineObjectPool.h"

#include <algorithm>

EngineObjectPool::EngineObjectPool(const SceneObject& original, int batchSize)
    : original(&original), batchSize(std::max(batchSize, 1)) {
    Alloc(this->batchSize);
}

void EngineObjectPool::Alloc(int amount) {
    for (int i = 0; i < amount; ++i) Destroy(&SceneObject::Clone(*original));
}

SceneObject& EngineObjectPool::Instantiate() {
    std::erase_if(instances, [](const auto& instance) { return !instance; });  // destroyed together with their scene
    if (instances.empty()) Alloc(batchSize);
    SceneObject& instance = *instances.back();
    instances.pop_back();
    instance.SetActive(true);
    instance.SetLocalScale(1);
    return instance;
}

void EngineObjectPool::Destroy(SceneObject* instance) {
    if (!instance) return;
    instance->SetActive(false);
    instance->SetParent(nullptr);
    instances.emplace_back(instance);
}

void EngineObjectPool::Destroy() {
    for (const auto& instance : std::exchange(instances, {})) {
        if (instance) instance->Destroy();
    }
}

void EngineObjectPool::SetLayer(int layer) {
    for (const auto& instance : instances) {
        if (instance) instance->SetLayerOfTree(layer);
    }
}
