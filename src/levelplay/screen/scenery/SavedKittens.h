#pragma once

#include <vector>

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "levelplay/screen/LevelComponent.h"

// A cat that was freed: it floats down on a parachute, lands on the far shore, and waits there for the others.
class SavedKitten : public LevelComponent {
public:
    static void Describe(Description<SavedKitten>& type);
    // Lets the cat float from the place of its bubble to its spot on the shore.
    void ComeDown(const Piece& goal, vec3 spot);
    bool IsLanded() const { return isLanded; }

    Curve fallingCurve;
    float fallingDuration = 2.5f;
    float landedScale = 1;
    Handle<SkeletalAnimation> skeleton;
    Handle<SceneObject> shadow;

private:
    Routine Live(vec3 start, vec3 spot);
    Fiber& logicFiber = AddFiber();
    bool isLanded = false;
};

// Gives each freed cat its place on the shore.
class SavedKittens : public LevelComponent {
public:
    static void Describe(Description<SavedKittens>& type);
    void Disable() { Destroy(); }  // nobody is saved in this level
    Routine WaitForAllLanded();
    vec3 GetNextLandingPosition();
    Event<SavedKitten&> KittenSpawned;

    Handle<SceneObject> kittenTemplate;
    std::vector<Handle<SceneObject>> landingFixedLocations;

protected:
    void LevelBegins() override;
    void LevelEnds() override;

private:
    void Free(const Piece& goal);

    std::vector<Handle<SavedKitten>> kittens;
    std::vector<vec3> spots;
    std::size_t landingPositionCounter = 0;
    float landingPositionOffset = 0;
};
