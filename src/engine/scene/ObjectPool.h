#pragma once

#include <unordered_map>
#include <vector>

#include "engine/scene/SceneObject.h"

// Copies of templates that are used again and again. They live below the pool's owner; one that was given back is
// switched off until it is needed again, and remembers everything but that it is active.
class ObjectPool {
public:
    explicit ObjectPool(SceneObject& owner) : owner(&owner) {}

    void Preload(const SceneObject& original, int amount);
    SceneObject& Spawn(const SceneObject& original);
    void Despawn(SceneObject& object);  // nothing when it is not out
    void DespawnAll();

private:
    struct Copy {
        const SceneObject* original;
        Handle<SceneObject> object;
        bool isOut;
    };
    SceneObject& Make(const SceneObject& original, bool isOut);

    Handle<SceneObject> owner;
    std::unordered_map<const SceneObject*, std::vector<Handle<SceneObject>>> available;
    std::unordered_map<const SceneObject*, Copy> copies;
};
