#include "levelplay/unused/OtherEffects.h"

#include "engine/app/Time.h"
#include "presentation/CommonCurves.h"
#include "presentation/EffectPool.h"
#include "presentation/SkeletalAnimationExtensions.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

// ---- Several as one

void GroupEffect::Describe(Description<GroupEffect>& type) {
    type.Extends<SpawnedEffect>().Field("subEffects", &GroupEffect::subEffects);
}

Routine GroupEffect::AnimationLogic(EffectParameters parameters) {
    std::vector<Routine> all;
    for (const auto& effect : subEffects) {
        effect->StartEffect(false, parameters);
        all.push_back(effect->WaitUntilFinished());
    }
    co_yield FiberHelper::RunParallel(std::move(all));
}

// ---- Darkness and fire

void VignetteEffect::Describe(Description<VignetteEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("vignette", &VignetteEffect::vignette)
        .Field("alphaCurve", &VignetteEffect::alphaCurve);
}

Routine VignetteEffect::AnimationLogic(EffectParameters parameters) {
    constexpr float darkest = 149 / 255.0f;
    co_yield FiberAnimation::Animate(Parameter<float>(parameters, 0), alphaCurve,
                                     [this](float t) { vignette->SetAlpha(darkest * t); });
}

void BurningParticleEffect::Describe(Description<BurningParticleEffect>& type) {
    type.Extends<ParticleEffect>()
        .Field("alphaCurve", &BurningParticleEffect::alphaCurve)
        .Field("fire", &BurningParticleEffect::fire);
}

Routine BurningParticleEffect::AnimationLogic(EffectParameters) {
    if (GlobalRandom::Range(0, 2) == 0) fire->SetLocalScale(fire->LocalScale() * vec3(-1, 1, 1));
    co_yield FiberAnimation::Animate(Play(), alphaCurve, [](float) {});
}

// ---- Animals

void FallingAntEffect::Describe(Description<FallingAntEffect>& type) {
    type.Extends<SpawnedEffect>().Field("effectPivot", &FallingAntEffect::effectPivot);
}

Routine FallingAntEffect::AnimationLogic(EffectParameters) {
    const float ground = GlobalRandom::Range(-320.0f, -310.0f);
    if (auto* animal = Owner().GetInTree<SkeletalAnimation>()) animal->PlayAnimation(0, "Death", false, true);
    co_yield FiberHelper::Wait(0.333f);
    for (float speed = -500; Owner().Position().y > ground; speed -= 5000 * Time::Delta()) {
        Owner().SetPosition(Owner().Position() + vec3(0, speed * Time::Delta(), 0));
        co_yield NextFrame{};
    }
    EffectPool::Instance().SpawnEffect("BubblePopSmoke", effectPivot->Position(), Owner().Layer());
}

void FrogHitEffect::TrailEffect::Describe(Description<TrailEffect>& type) {
    type.Field("particleSystem", &TrailEffect::particleSystem)
        .Field("target", &TrailEffect::target)
        .Field("duration", &TrailEffect::duration);
}

Routine FrogHitEffect::TrailEffect::Fly() const {
    particleSystem->Play();
    SceneObject& object = particleSystem->Owner();
    return FiberAnimation::MoveTransform(&object, object.Parent()->Position(), target->Position(), {}, duration);
}

void FrogHitEffect::Describe(Description<FrogHitEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("frogSkeleton", &FrogHitEffect::frogSkeleton)
        .Field("scaler", &FrogHitEffect::scaler)
        .Field("scaleCurve", &FrogHitEffect::scaleCurve);
    type.Field("hitParticleEffects", &FrogHitEffect::hitParticleEffects)
        .Field("bubblesToHide", &FrogHitEffect::bubblesToHide)
        .Field("trailEffects", &FrogHitEffect::trailEffects);
}

Routine FrogHitEffect::AnimationLogic(EffectParameters) {
    for (const auto& bubble : bubblesToHide) bubble->SetActive(true);
    SkeletalAnimationExtensions::PlayStartingFromEvent(*frogSkeleton, "FrogIntoBubble", "Hit");
    co_yield FiberHelper::RunParallel(
        {FiberAnimation::ScaleTransform(scaler, vec3(0), vec3(1), scaleCurve, 0), Shake(), Burst()});
    co_yield FiberHelper::Wait(0.3f);
}

Routine FrogHitEffect::Shake() const {
    co_yield FiberHelper::Wait(0.3f);
    co_yield FiberAnimation::ShakeDecreasingLocalPosition(scaler, 0.6f, 2, 120, 0);
}

Routine FrogHitEffect::Burst() const {
    co_yield FiberHelper::Wait(1.1333333f);
    for (const auto& particles : hitParticleEffects) particles->Play();
    for (const auto& bubble : bubblesToHide) bubble->SetActive(false);
    std::vector<Routine> all{Shrink()};
    for (const TrailEffect& trail : trailEffects) all.push_back(trail.Fly());
    co_yield FiberHelper::RunParallel(std::move(all));
}

Routine FrogHitEffect::Shrink() const {
    co_yield FiberHelper::Wait(0.6f);
    co_yield FiberAnimation::ScaleTransform(scaler, vec3(1), vec3(0), CommonCurves::Instance().easeInOut, 0.3f);
}
