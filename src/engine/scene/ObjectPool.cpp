#include "engine/scene/ObjectPool.h"

void ObjectPool::Preload(const SceneObject& original, int amount) {
    auto& waiting = available[&original];
    while (static_cast<int>(waiting.size()) < amount) waiting.push_back(&Make(original, false));
}

SceneObject& ObjectPool::Make(const SceneObject& original, bool isOut) {
    SceneObject& copy = SceneObject::Clone(original, owner.Get());
    copy.SetActive(isOut);
    copies[&copy] = {&original, &copy, isOut};
    return copy;
}

SceneObject& ObjectPool::Spawn(const SceneObject& original) {
    auto& waiting = available[&original];
    while (!waiting.empty() && !waiting.back()) waiting.pop_back();  // destroyed together with its parent
    if (waiting.empty()) return Make(original, true);
    SceneObject& copy = *waiting.back();
    waiting.pop_back();
    copies[&copy].isOut = true;
    copy.SetActive(true);
    return copy;
}

void ObjectPool::Despawn(SceneObject& object) {
    const auto found = copies.find(&object);
    if (found == copies.end() || found->second.object != &object || !found->second.isOut) return;
    found->second.isOut = false;
    object.SetActive(false);
    available[found->second.original].push_back(&object);
}

void ObjectPool::DespawnAll() {
    std::vector<Handle<SceneObject>> out;  // what goes may bring others
    for (const auto& [object, copy] : copies) {
        if (copy.isOut) out.push_back(copy.object);
    }
    for (const auto& object : out) {
        if (object) Despawn(*object);
    }
}
