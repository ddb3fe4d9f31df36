// What the powers of the cats look like. None of it changes the board; each effect moves so that it is where its hits
// are.
#pragma once

#include <vector>

#include "engine/particles/ParticleSystem.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "presentation/SpawnedEffect.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// The bubble in which an animal arrives, and from which it breaks out.
struct ArrivalBubble {
    static void Describe(Description<ArrivalBubble>& type);
    Routine Show() const;

    std::vector<Handle<UISprite>> sprites;  // in front of the animal, and behind it
    Curve scale, alpha;
};

// A ladybird that climbs a column: [how high].
class LadyBirdVerticalEffect final : public SpawnedEffect {
public:
    static void Describe(Description<LadyBirdVerticalEffect>& type);
    Handle<SkeletalAnimation> m_LadyBirdSkeleton;
    ArrivalBubble bubble;
    std::vector<Handle<UISprite>> m_WingTrails;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Routine Fly(float travelDistance);
    void SetWingTrail(float length, float opacity);
};

// A wind-up mouse that runs to the left edge of the board, turns, and crosses the board to the right.
class WindUpMouseEffect final : public SpawnedEffect {
public:
    static void Describe(Description<WindUpMouseEffect>& type);
    Handle<SkeletalAnimation> m_MouseSkeleton;
    ArrivalBubble bubble;
    Curve m_MouseScaleCurve;
    float m_MouseStartScale = 0.7f, m_MouseEndScale = 1;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Routine Run();
    Routine RunTo(float edge, float direction);
    float speed = 0;
};

// A ring that spreads.
class ShockWaveEffect final : public SpawnedEffect {
public:
    static void Describe(Description<ShockWaveEffect>& type);
    float m_Delay = 0.1f;
    Curve m_ScaleCurve, m_AlphaCurve;
    std::vector<Handle<UISprite>> m_Sprites;
    Color tintColour = Color::white;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};

// A bubble pops into butterflies, with a blast around it where the template has one.
class ButterflyPopEffect final : public SpawnedEffect {
public:
    struct Blast {
        static void Describe(Description<Blast>& type);
        Handle<UISprite> sprite;
        Curve scale, alpha;
        float turnsPerSecond = 0;  // it jumps to another angle so often
    };
    static void Describe(Description<ButterflyPopEffect>& type);
    std::vector<Blast> blasts;
    int m_numButterflies = 3;
    float particleLifeMin = 1, particleLifeMax = 1.3f;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    Routine ReleaseButterflies();
};

// Tells that a cat is full, and flies to it: [text, colour, target].
class CatPowerReadyEffect final : public SpawnedEffect {
public:
    static void Describe(Description<CatPowerReadyEffect>& type);
    Handle<UILabel> label;
    Curve pop;  // its scale as it appears
    Curve blink, powercatReadyTravel;
    int numBlinks = 4;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};
