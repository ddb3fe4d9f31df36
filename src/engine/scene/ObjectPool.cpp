#include "engine/scene/ObjectPool.h"

void ObjectPool::Preload(const SceneObject& original, int amount) {
    auto& waiting = available[&original];
    while (static_cast<int>(waiting.size()) < amount) waiting.push_back(&Make(original, false));
}

SceneObject& ObjectPool::Make(const SceneObject& original, bool isOut) {
    SceneObject& copy = SceneObject::Clone(original, owner.Get());
    copy.SetActive(isOut);
    copies[&copy] = {&original, isOut};
    return copy;
}

SceneObject& ObjectPool::Spawn(const SceneObject& original) {
    auto& waiting = available[&original];
    if (waiting.empty()) return Make(original, true);
    SceneObject& copy = *waiting.back();
    waiting.pop_back();
    copies[&copy].isOut = true;
    copy.SetActive(true);
    return copy;
}

void ObjectPool::Despawn(SceneObject& object) {
    const auto found = copies.find(&object);
    if (found == copies.end() || !found->second.isOut) return;
    found->second.isOut = false;
    object.SetActive(false);
    available[found->second.original].push_back(&object);
}

void ObjectPool::DespawnAll() {
    for (auto& [object, copy] : copies) {
        if (copy.isOut) Despawn(const_cast<SceneObject&>(*object));
    }
}

const SceneObject* ObjectPool::OriginalOf(const SceneObject& object) const {
    const auto found = copies.find(&object);
    return found == copies.end() ? nullptr : found->second.original;
}
