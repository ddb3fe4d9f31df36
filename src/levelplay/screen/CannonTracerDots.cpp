#include "levelplay/screen/CannonTracerDots.h"

#include <cmath>

#include "engine/app/Time.h"
#include "levelplay/session/LevelVisuals.h"
#include "ui/UISprite.h"

void CannonTracerDots::LevelBegins() {
    if (!dots) {
        SceneObject& pool = SceneObject::Create("DotsPool", &Owner());
        pool.SetLocalPosition({0, 0, -1});
        dots = std::make_unique<ObjectPool>(pool);
    }
    On(cannon->AimingStarted, [this](GameCannon::AimingState&) { updateDots = true; });
    On(cannon->AimingEnded, [this](GameCannon::AimingState&) { LevelEnds(); });
}

void CannonTracerDots::LevelEnds() {
    updateDots = false;
    dots->DespawnAll();
}

void CannonTracerDots::Update() {
    if (!updateDots || !LevelVisuals::Instance().aimDot) return;
    dots->DespawnAll();
    const float phase = Time::Now() - std::floor(Time::Now());
    for (const auto& ray : cannon->CurrentAimingState().Aims) {
        if (ray.IsValidForShot()) DrawRay(ray, phase);
    }
}

void CannonTracerDots::DrawRay(const GameCannon::AimInfo& ray, float phase) {
    const auto& visuals = LevelVisuals::Instance();
    vec2 start = ray.aimOriginInBoardSpace;
    for (bool isFirst = true; const vec2 end : ray.collisionPoints) {
        const float length = glm::distance(start, end);
        const int count = static_cast<int>(length / visuals.unitsPerDot);
        for (int i = 0; i < count; ++i) {
            const float way = length / static_cast<float>(count) * (phase + static_cast<float>(i));
            if (!isFirst && !cannon->HasSuperAim && way > visuals.tracerBounceLength) return;
            SceneObject& dot = dots->Spawn(*visuals.aimDot);
            dot.SetLayerOfTree(Owner().Layer());
            const vec2 place(session->Turn().Board().Root().PointToWorld({start + (end - start) * (way / length), 0}));
            dot.SetPosition({place, Owner().Position().z});
            if (auto* sprite = dot.Get<UISprite>())
                sprite->SetColor(ColorRetriever ? ColorRetriever(way) : Color::white);
        }
        isFirst = false;
        start = end;
    }
}
