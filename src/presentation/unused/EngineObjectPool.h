#pragma once

#include <utility>
#include <vector>

#include "engine/scene/SceneObject.h"

// Copies of one template for views that show many of them and build them anew often. They are made several at a time;
// who takes one places it, and gives it back.
class EngineObjectPool {
public:
    EngineObjectPool(const SceneObject& original, int batchSize);

    void Alloc(int amount);
    SceneObject& Instantiate();
    void Destroy(SceneObject* instance);  // returns the object to the pool
    void Destroy();                       // destroys the objects that wait here
    void SetLayer(int layer);
    int Available() const { return static_cast<int>(instances.size()); }

private:
    Handle<const SceneObject> original;
    int batchSize;
    std::vector<Handle<SceneObject>> instances;
};

// A copy that goes back to its pool by itself.
class ScopedPoolInstance {
public:
    explicit ScopedPoolInstance(EngineObjectPool& pool) : pool(&pool), instance(&pool.Instantiate()) {}
    ScopedPoolInstance(ScopedPoolInstance&& other) noexcept
        : pool(other.pool), instance(std::exchange(other.instance, {})) {}
    ScopedPoolInstance& operator=(ScopedPoolInstance&& other) noexcept {
        std::swap(pool, other.pool);
        std::swap(instance, other.instance);
        return *this;
    }
    ~ScopedPoolInstance() { Dispose(); }

    void Dispose() { pool->Destroy(std::exchange(instance, {}).Get()); }
    SceneObject* Instance() const { return instance.Get(); }
    SceneObject* operator->() const { return &*instance; }

private:
    EngineObjectPool* pool;
    Handle<SceneObject> instance;
};
