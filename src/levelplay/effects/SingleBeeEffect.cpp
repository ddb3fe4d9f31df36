#include "levelplay/effects/SingleBeeEffect.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

void SingleBeeEffect::Describe(Description<SingleBeeEffect>& type) {
    type.Extends<SpawnedEffect>().Field("beeSkeleton", &SingleBeeEffect::beeSkeleton);
}

Routine SingleBeeEffect::AnimationLogic(EffectParameters) {
    constexpr float startSpeed = 100, acceleration = 1000, targetHeight = 1000, fadeSeconds = 0.25f;
    const auto setAlpha = [this](float alpha) { beeSkeleton->SetColor(Color::white.WithAlpha(alpha)); };
    setAlpha(0);
    for (float rest = GlobalRandom::Value(); rest > 0; rest -= Time::Delta()) co_yield NextFrame{};
    co_yield NextFrame{};
    co_yield FiberHelper::Wait(startDelay);

    const float duration = beeSkeleton->PlayAnimation(0, "ComboAnim", false, true)->endTime;
    for (float timer = 0; timer < duration;) {
        timer += Time::Delta();
        setAlpha(std::min(timer / fadeSeconds, 1.0f));
        co_yield NextFrame{};
    }

    setAlpha(1);
    beeSkeleton->PlayAnimation(0, "FlyingLoop", true, true);
    const vec3 start = Owner().LocalPosition();
    const float swayRange = LevelVisuals::Instance().tripleShotSwayDist * GlobalRandom::Range(0.9f, 1.3f);
    const float swayRate = LevelVisuals::Instance().tripleShotSwayRate * GlobalRandom::Range(0.9f, 1.2f);
    for (float y = start.y, speed = startSpeed; y < targetHeight;) {
        y += speed * Time::Delta();
        speed += acceleration * Time::Delta();
        const float sway = std::sin((start.y - y) * swayRate);
        y = std::min(y, targetHeight);
        Owner().SetLocalPosition({start.x + sway * swayRange, y, start.z});
        co_yield NextFrame{};
    }
    setAlpha(0);
}
