#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "runtime/Fiber.h"

using EffectParameters = std::vector<std::any>;

// A short effect of a level: a puff, drifting points, something that flies. It lives in the effect pool; what it does
// is one routine, and when that ends it goes back there.
class SpawnedEffect : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Field("PrewarmAmount", &SpawnedEffect::PrewarmAmount)
            .Field("movesWithBoard", &SpawnedEffect::movesWithBoard);
    }

    SpawnedEffect() {
        AtEnd([this] {
            if (logic) logic->Forget();
        });
    }

    int PrewarmAmount = 0;
    bool movesWithBoard = false;  // it stays with the bubbles of the level
    Callback onFinished;          // called once, when the effect has run to its end

    // Starts the effect, and runs its first step within this call.
    void StartEffect(bool despawnOnExit, EffectParameters parameters);
    Routine WaitUntilFinished();
    void Terminate();  // ends the effect without calling `onFinished`
    void Despawned();  // called by the pool

    // Whether the level waits for this effect.
    virtual bool SpawnCountingEnabled() const { return true; }

protected:
    virtual Routine AnimationLogic(EffectParameters parameters) = 0;
    virtual void EffectStarted(const EffectParameters&) {}
    virtual void EffectEnded() {}

    template <class T>
    static T Parameter(const EffectParameters& parameters, std::size_t index, T otherwise = {}) {
        const T* value = index < parameters.size() ? std::any_cast<T>(&parameters[index]) : nullptr;
        return value ? *value : otherwise;
    }

private:
    Routine AnimateAndDespawn(bool despawnOnExit, EffectParameters parameters);
    std::shared_ptr<Fiber> logic;
};
