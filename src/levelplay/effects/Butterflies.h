// Butterflies that flutter out of what the cats pop. Nothing waits for them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Curve.h"
#include "engine/scene/ObjectPool.h"
#include "ui/UISprite.h"

class ButterflyParticle : public Component {
public:
    static void Describe(Description<ButterflyParticle>& type);

    // Lets the butterfly fly on this way until its life ends.
    void TriggerStandard(float life, vec2 velocity);
    // Lets the butterfly stay, and fly from place to place in a square around its parent.
    void TriggerSwarmMode(float speed, float radius);
    bool IsFinished() const { return !isAlive; }

    Handle<UISprite> sprite;
    std::vector<std::string> spriteNames;  // each draws one of them
    Curve fadeCurve;                       // over its life
    float beatsPerSecond = 5;

protected:
    void Created() override;
    void Update() override;

private:
    void FlyOn(float seconds);
    void Face(float x);

    bool isAlive = false, isInSwarm = false, isMirrored = false;
    double age = 0;
    float duration = 1, speed = 0, radius = 0;
    vec2 velocity{0}, target{0};
};

// Holds the butterflies of a scene.
class ButterflyParticlePool : public Component {
public:
    static void Describe(Description<ButterflyParticlePool>& type);
    // Lets a butterfly fly. Does nothing in a scene without a pool.
    static void TriggerButterfly(vec3 position, float life, vec2 velocity);

    Handle<SceneObject> butterfly;  // the template
    int startSize = 300;

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    static inline ButterflyParticlePool* instance = nullptr;
    std::unique_ptr<ObjectPool> pool;
    std::vector<Handle<ButterflyParticle>> active;
};

// A few that always are around a place.
class ButterflyParticleSwarm : public Component {
public:
    static void Describe(Description<ButterflyParticleSwarm>& type);
    Handle<SceneObject> butterfly;
    int amount = 10;
    float radius = 45;

protected:
    void Started() override;
};
