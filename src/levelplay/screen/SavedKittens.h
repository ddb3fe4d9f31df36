#pragma once

#include <memory>
#include <vector>

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/session/LevelSession.h"
#include "runtime/Fiber.h"

class SavedKittens;

// A cat that was freed: it floats down on a parachute, lands on the deck, and waits there for the others.
class SavedKitten : public Component {
public:
    static void Describe(Description<SavedKitten>& type);
    void Initialize(SavedKittens& owner, const Piece& goal, LevelSession& session);
    bool IsLanded() const { return isLanded; }

    Curve fallingCurve;
    float fallingDuration = 2.5f;
    Handle<SkeletalAnimation> skeleton;
    Handle<SceneObject> shadow;

protected:
    void Update() override { logicFiber.Step(); }

private:
    Routine Live(vec3 start, vec3 spot, LevelSession* session);
    Fiber logicFiber{*this};
    bool isLanded = false;
};

// Gives each freed cat its place on the deck.
class SavedKittens : public Component {
public:
    static void Describe(Description<SavedKittens>& type);
    void Initialize(LevelSession& session);
    void Disable() { pieceCleared.End(); }
    Routine WaitForAllLanded();
    vec3 GetNextLandingPosition();
    Event<SavedKitten&> KittenSpawned;

    Handle<SceneObject> kittenTemplate;
    std::vector<Handle<SceneObject>> landingFixedLocations;

protected:
    void Destroyed() override { Disable(); }

private:
    void Free(const Piece& goal);

    LevelSession* session = nullptr;
    std::vector<Handle<SavedKitten>> kittens;
    std::vector<vec3> spots;
    std::size_t landingPositionCounter = 0;
    float landingPositionOffset = 0;
    Subscription pieceCleared;
};
