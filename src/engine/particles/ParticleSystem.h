#pragma once

#include <cstdint>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "base/Curve.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/TextureAtlas.h"

// Any number between two, drawn anew each time. Written "2" or "1 3".
struct NumberRange {
    float low = 0, high = 0;
};
template <>
struct ValueTypeFor<NumberRange> final : TextFormType<NumberRange> {
    bool ParseText(NumberRange& value, std::string_view text) const override;
    std::string PrintText(const NumberRange& value) const override;
};

// Scatters small pictures: sparks, smoke, leaves. Everything about them is authored; the game only starts and stops it.
// It draws its own random numbers, so that a level plays the same with and without it.
class ParticleSystem : public Component {
public:
    static void Describe(Description<ParticleSystem>& type);

    // Play, Stop and Clear also apply to all systems below this object.
    void Play();
    void Stop();   // what flies already goes on to its end
    void Clear();  // at once
    // Whether anything flies or is still to come.
    bool IsPlaying() const { return isPlaying || !particles.empty(); }

    // Without emission the system plays on, but no new particles come.
    void SetEmission(bool isOn) { isEmitting = isOn; }
    int LiveCount() const { return static_cast<int>(particles.size()); }

    Color tint = Color::white;  // on the colours of those that are still to come

    float Duration() const { return duration; }
    float StartDelay() const { return startDelay; }
    float StartLifetime() const { return lifetime.high; }

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    struct Particle {
        vec2 position, velocity;
        float age, lifetime, size, rotation, spin;
        Color color;
        std::uint32_t sprite;
    };
    struct Sprite {
        Rect region;
        float aspect;
    };
    struct Burst {
        static void Describe(auto& type) { type.Field("time", &Burst::time).Field("count", &Burst::count); }
        float time = 0;
        NumberRange count{10, 10};
    };
    enum class Space { Local, World };
    enum class Shape { Circle, Ring, Box };

    void Restart();
    void Emit(float seconds);
    void EmitSome(int count, float part);
    void Move(float seconds);
    void BuildMesh();
    void FindSprites();
    float Draw(NumberRange range);
    int DrawWhole(float number);

    // When.
    float duration = 1, startDelay = 0, rate = 10;
    bool loop = false, playOnStart = true;
    std::vector<Burst> bursts;
    int maxParticles = 500;
    // Where: an area around the object, whose size is that from its centre to its edge.
    Space space = Space::World;
    Shape shape = Shape::Circle;
    vec2 extent{0};
    // Which way: degrees, or away from the centre.
    float direction = 90, spread = 360;
    bool flyOutwards = false;
    NumberRange speed{100, 100};
    vec2 gravity{0};
    float drag = 0;
    // What they look like, and how that changes over their life.
    std::shared_ptr<TextureAtlas> atlas;
    std::vector<std::string> spriteNames;
    bool isAdditive = false;
    NumberRange lifetime{1, 1}, size{20, 20}, rotation{}, spin{};
    bool pointAhead = false;
    std::vector<Color> colors;
    std::optional<Color> endColor;
    Curve sizeOverLife, alphaOverLife;

    std::vector<Particle> particles;
    std::vector<Sprite> sprites;
    std::minstd_rand random;
    vec2 lastPlace{0};
    float time = 0, owed = 0;  // owed: parts of particles that are not due yet
    bool isPlaying = false, isEmitting = true;
};
