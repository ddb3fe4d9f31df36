#pragma once

#include <functional>
#include <memory>

#include "base/Color.h"
#include "engine/scene/ObjectPool.h"
#include "levelplay/screen/LevelComponent.h"

// Draws the aim as a row of dots that crawl along the way of the shot. After the first bounce it is cut short, unless
// the player has the super aim. Where it shows the whole way, a ring tells where the ball will rest, and what the power
// of a cat takes there glows.
class CannonTracerDots : public LevelComponent {
public:
    static void Describe(auto& type) {
        type.template Extends<LevelComponent>().Field("cannon", &CannonTracerDots::cannon);
    }

    std::function<Color(float distance)> ColorRetriever;  // white without it

    Handle<GameCannon> cannon;

protected:
    void LevelBegins() override;
    void LevelEnds() override;
    void Update() override;

private:
    void DrawRay(const GameCannon::AimInfo& ray, float phase);
    void DrawLanding(Tile tile, float way);
    Tile FindLanding(const GameCannon::AimInfo& ray) const;
    SceneObject& Draw(SceneObject& picture, vec2 place, Color color);
    Color ColorAt(float way) const { return ColorRetriever ? ColorRetriever(way) : Color::white; }

    std::unique_ptr<ObjectPool> dots;
    bool updateDots = false;
};
