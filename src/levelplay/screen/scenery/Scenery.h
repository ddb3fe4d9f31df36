// What moves around the board without taking part in the game. Templates place it, and it runs by itself.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/skeleton/SkeletalAnimation.h"

#include "runtime/Fiber.h"
#include "runtime/Random.h"
#include "runtime/SoundDefinition.h"
#include "ui/Instantiator.h"
#include "ui/UIElement.h"

// The world behind a level, the root of a template of assets/Resources/Worlds. Its layers slide at different speeds
// while the board pans, as if they were far away.
class SkyBackground : public Component {
public:
    struct Layer {
        static void Describe(Description<Layer>& type);
        Handle<SceneObject> transform;
        float moveFactor = 0;
        vec3 source{0};
    };
    static void Describe(Description<SkyBackground>& type);
    // A point that moves with the board.
    void Initialize(SceneObject& parallaxPoint);

    Handle<UIElement> emptyArea;  // as high as the view; it sets how large the land is
    std::vector<Layer> layers;
    Handle<SceneObject> land;  // grows with windows that are higher than it was drawn for
    float landWidth = 640, landHeight = 1138, maxScale = 1.12f;
    SoundDefinition music;  // in place of the one that all levels have

protected:
    void Update() override;

private:
    Handle<SceneObject> parallaxTransform;
    float restHeight = 0;
};

// Shows one of the worlds. Only the last one that was shown stays in memory.
class WorldInstantiator final : public UIInstantiator {
public:
    static void Describe(Description<WorldInstantiator>& type);
    // Shows the world with this name, or the one that the template names if the name is empty.
    SkyBackground& Show(const std::string& world);
    // Loads a world that will be shown soon.
    static SceneObject* Load(const std::string& world);

    std::string world;
};

// Sends things along a lane now and then, one behind the other: clouds, ships, birds. They face to the left.
class LaneAnimation : public Component {
public:
    struct ParticleType {
        static void Describe(Description<ParticleType>& type);
        Handle<SceneObject> pivot;         // copied; itself never seen
        float minTime = 10, maxTime = 20;  // seconds for the whole lane
        float probability = 1;
    };
    static void Describe(Description<LaneAnimation>& type);

    std::vector<ParticleType> particleTypes;
    Handle<SceneObject> startTransform, endTransform;
    bool emitImmediately = false, flip = false, mirrorWithDirection = true;
    int minEmission = 1, maxEmission = 1, maxParticles = 3;
    float minFrequency = 5, maxFrequency = 10;  // seconds between two groups

protected:
    void Started() override;
    void Update() override;
    void Disabled() override;

private:
    struct Particle {
        Handle<SceneObject> object;
        float width;  // as a part of the lane
        float speed, position;
    };
    void Emit(int count);
    void Move(float seconds);

    std::vector<Particle> active;  // the oldest first
    float emitProgress = 0, nextEmitTime = 0;
    vec3 start{0}, end{0};
};

// A kitten that hops from place to place.
class WalkingKitten : public Component {
public:
    static void Describe(Description<WalkingKitten>& type);
    void Initialize(std::function<vec3()> targetFunction);
    void Step() { animFiber.Step(); }

    Handle<SkeletalAnimation> skeleton;
    std::vector<std::string> skins;  // it wears one of them
    std::string happy = "Celebration", idle = "Kitten1_Idle";

private:
    Routine Live();
    Routine Walk(vec3 from, vec3 to);
    std::function<vec3()> targetFunction;
    Fiber animFiber{*this};
};

// An area with kittens in it. Lower ones stand in front.
class KittenArea : public Component {
public:
    static void Describe(Description<KittenArea>& type);

    std::vector<Handle<SceneObject>> walkingAreaQuadVertices;  // its corners, around it
    Handle<SceneObject> kittenTemplate;
    int amount = 3;
    vec2 zSortSpan{0, 1};

protected:
    void Started() override;
    void Update() override;

private:
    vec3 RandomPoint() const;
    std::vector<Handle<WalkingKitten>> kittens;
};
