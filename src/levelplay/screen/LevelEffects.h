// The small things that fly, pop and drift over a level. Each is a template in Resources/Effects that is spawned by
// name.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "base/Curve.h"
#include "engine/render/Camera.h"
#include "levels/PieceId.h"
#include "presentation/ParticleEffects.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// Points that drift up from a piece: [text, colour].
class DriftingPointsEffect final : public SpawnedEffect {
public:
    static void Describe(Description<DriftingPointsEffect>& type);
    Curve scale, drift, fade;
    Handle<UILabel> label;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};

// The sum of a turn, with praise: [text, colour, second text, height of its letters]. At 0 there is no praise, and
// without a number it is as the template says.
class SummaryPointsEffect final : public SpawnedEffect {
public:
    static void Describe(Description<SummaryPointsEffect>& type);
    Curve scale, drift, fade;
    Handle<UILabel> label, text;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    std::optional<float> usualHeight;
};

// Says something to everybody, and goes: [text]. The level doesn't wait for it. It stays where it is on the screen, and
// as large, while the camera draws near.
class AnnouncementEffect final : public SpawnedEffect {
public:
    static void Describe(Description<AnnouncementEffect>& type);
    bool SpawnCountingEnabled() const override { return false; }
    void Leave();  // makes it go early

    Curve scale;  // from its appearance to its end
    Handle<UILabel> label;
    Handle<SceneObject> board;         // what grows and shrinks with the text
    Handle<ParticleSystem> particles;  // thrown as it appears

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
    void LateUpdate() override;

private:
    Handle<Camera> camera;
    float sightAtFirst = 0;  // of the camera
    vec2 place{0};           // from its middle
    std::optional<double> leftAt;
};

// "+2" and "-2" on their way to the ball queue: [text, target].
class FlyingMovesEffect final : public SpawnedEffect {
public:
    static void Describe(Description<FlyingMovesEffect>& type);
    Curve curve;
    Handle<UILabel> label;
    float scaleAmount = 2;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};

// A splash of ink that flies to the queue: [target, how far it may miss].
class FlyingInkEffect final : public SpawnedEffect {
public:
    static void Describe(Description<FlyingInkEffect>& type);
    Curve curve;
    float scaleAmount = 2;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};

// A paw print that tells the counter of a saved cat: [Parameters].
class SavedKittenEffect final : public SpawnedEffect {
public:
    struct Parameters {
        vec3 worldStart;
        Handle<SceneObject> target;
        MatchFlag colour;
        float duration;  // seconds
        Callback onFinished;
    };
    static void Describe(Description<SavedKittenEffect>& type);
    Curve way, scale;
    float height = 120;          // of the arc
    Handle<SceneObject> bubble;  // bursts when the flight begins

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};

// What is left of a bubble: particles, some of them in its colour: [colour]. Without one, those are left out.
class PopEffect final : public ParticleEffect {
public:
    static void Describe(Description<PopEffect>& type);
    Handle<ParticleSystem> drops;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;
};

// Copies of one picture that fly apart and fade.
class SpriteBurst : public SpawnedEffect {
public:
    static void Describe(Description<SpriteBurst>& type);
    Handle<SceneObject> picture;  // copied; itself never seen
    int amount = 6;
    float duration = 0.35f, reach = 30, gravity = 0, spin = 0;
    float startScale = 1, endScale = 0.2f;
    std::vector<Color> colors;
    bool isCounted = true;  // whether the level waits for it

    bool SpawnCountingEnabled() const override { return isCounted; }

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    struct Part {
        Handle<SceneObject> object;
        Handle<UISprite> sprite;
        vec2 direction;
        float turn;
    };
    std::vector<Part> parts;
};
