// Effects for templates, which no level spawns: `./play --show Gallery/Effects` plays them, too.
#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "presentation/ParticleEffects.h"
#include "ui/UIWidget.h"

// Plays other effects of its template as one. All get its parameters.
class GroupEffect final : public SpawnedEffect {
public:
    static void Describe(Description<GroupEffect>& type);

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    std::vector<Handle<SpawnedEffect>> subEffects;
};

// Darkens what lies behind it: [seconds]. Without any it takes as long as its curve.
class VignetteEffect final : public SpawnedEffect {
public:
    static void Describe(Description<VignetteEffect>& type);

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Handle<UIWidget> vignette;
    Curve alphaCurve;
};

// Particles around a fire, which burns to either side. Where they take no time, it lasts as long as its curve.
class BurningParticleEffect final : public ParticleEffect {
public:
    static void Describe(Description<BurningParticleEffect>& type);

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Curve alphaCurve;
    Handle<SceneObject> fire;
};

// An animal dies, falls to the ground, and is gone in a puff.
class FallingAntEffect final : public SpawnedEffect {
public:
    static void Describe(Description<FallingAntEffect>& type);

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Handle<SceneObject> effectPivot;  // where the puff comes
};

// A frog lands in a bubble, which bursts. Particles fly to where it hits.
class FrogHitEffect final : public SpawnedEffect {
public:
    struct TrailEffect {
        static void Describe(Description<TrailEffect>& type);
        Routine Fly() const;
        Handle<ParticleSystem> particleSystem;
        Handle<SceneObject> target;
        float duration = 0.5f;
    };
    static void Describe(Description<FrogHitEffect>& type);

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Routine Shake() const;
    Routine Burst() const;
    Routine Shrink() const;

    Handle<SkeletalAnimation> frogSkeleton;
    Handle<SceneObject> scaler;
    Curve scaleCurve;
    std::vector<Handle<ParticleSystem>> hitParticleEffects;
    std::vector<Handle<SceneObject>> bubblesToHide;
    std::vector<TrailEffect> trailEffects;
};
