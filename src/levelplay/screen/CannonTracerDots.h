#pragma once

#include <functional>
#include <memory>

#include "base/Color.h"
#include "engine/scene/ObjectPool.h"
#include "levelplay/cannon/GameCannon.h"

// Draws the aim as a row of dots that crawl along the way of the shot. After the first bounce it is cut short, unless
// the player has the super aim.
class CannonTracerDots : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>().Field("cannon", &CannonTracerDots::cannon); }

    void Initialize(SceneObject& boardRoot);
    std::function<Color(float distance)> ColorRetriever;  // white without it

    Handle<GameCannon> cannon;

protected:
    void Update() override;

private:
    void DrawRay(const GameCannon::AimInfo& ray, float phase);

    Handle<SceneObject> boardRoot;
    std::unique_ptr<ObjectPool> dots;
    bool updateDots = false;
    Subscription started, ended;
};
