#include "engine/particles/ParticleSystem.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "engine/scene/NeedsComponent.h"
#include "engine/scene/SceneObject.h"

bool ValueTypeFor<NumberRange>::ParseText(NumberRange& value, std::string_view text) const {
    if (ParseNumbers(text, &value.low, 1)) {
        value.high = value.low;
        return true;
    }
    vec2 both;
    if (!ParseNumbers(text, &both.x, 2) || both.x > both.y) return false;
    value = {both.x, both.y};
    return true;
}
std::string ValueTypeFor<NumberRange>::PrintText(const NumberRange& value) const {
    return value.low == value.high ? fmt::format("{}", value.low) : fmt::format("{} {}", value.low, value.high);
}

void ParticleSystem::Describe(Description<ParticleSystem>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<MeshRenderer>()})
        .Field("duration", &ParticleSystem::duration)
        .Field("startDelay", &ParticleSystem::startDelay)
        .Field("rate", &ParticleSystem::rate)
        .Field("loop", &ParticleSystem::loop)
        .Field("playOnStart", &ParticleSystem::playOnStart)
        .Field("bursts", &ParticleSystem::bursts)
        .Field("maxParticles", &ParticleSystem::maxParticles)
        .Field("space", &ParticleSystem::space)
        .Field("shape", &ParticleSystem::shape)
        .Field("extent", &ParticleSystem::extent)
        .Field("direction", &ParticleSystem::direction)
        .Field("spread", &ParticleSystem::spread)
        .Field("flyOutwards", &ParticleSystem::flyOutwards)
        .Field("speed", &ParticleSystem::speed)
        .Field("gravity", &ParticleSystem::gravity)
        .Field("drag", &ParticleSystem::drag)
        .Field("atlas", &ParticleSystem::atlas)
        .Field("sprites", &ParticleSystem::spriteNames)
        .Field("additive", &ParticleSystem::isAdditive)
        .Field("lifetime", &ParticleSystem::lifetime)
        .Field("size", &ParticleSystem::size)
        .Field("rotation", &ParticleSystem::rotation)
        .Field("spin", &ParticleSystem::spin)
        .Field("pointAhead", &ParticleSystem::pointAhead)
        .Field("colors", &ParticleSystem::colors)
        .Field("endColor", &ParticleSystem::endColor)
        .Field("sizeOverLife", &ParticleSystem::sizeOverLife)
        .Field("alphaOverLife", &ParticleSystem::alphaOverLife);
}

// ---- Starting and stopping

void ParticleSystem::Restart() {
    isPlaying = true;
    time = -startDelay;
    owed = 0;
    lastPlace = Owner().Position();
}

void ParticleSystem::Play() {
    for (auto* system : Owner().GetAllInTree<ParticleSystem>(true)) system->Restart();
}
void ParticleSystem::Stop() {
    for (auto* system : Owner().GetAllInTree<ParticleSystem>(true)) system->isPlaying = false;
}
void ParticleSystem::Clear() {
    for (auto* system : Owner().GetAllInTree<ParticleSystem>(true)) {
        system->particles.clear();
        system->BuildMesh();
    }
}

void ParticleSystem::Enabled() {
    static unsigned made = 0;  // systems that start together must look different
    random.seed(++made);
    FindSprites();
    if (playOnStart) Restart();
}

void ParticleSystem::Disabled() {
    isPlaying = false;
    particles.clear();
    BuildMesh();
}

void ParticleSystem::FindSprites() {
    const auto shared = atlas ? atlas->GetMaterial() : nullptr;
    const auto texture = shared && shared->texture ? shared->texture : atlas ? Texture::Missing() : Texture::White();
    sprites.clear();
    for (const std::string& name : spriteNames) {
        const auto region = atlas ? atlas->FindRegion(name) : std::nullopt;
        if (!region) continue;
        const vec2 pixels = region->Size() * vec2(texture->Width(), texture->Height());
        sprites.push_back({*region, pixels.y > 0 ? pixels.x / pixels.y : 1});
    }
    if (sprites.empty()) sprites.push_back({{0, 0, 1, 1}, 1});

    auto& renderer = Owner().Need<MeshRenderer>();
    if (!renderer.mesh) renderer.mesh = std::make_shared<Mesh>();
    if (!renderer.materials.empty()) return;
    auto material = shared ? shared : std::make_shared<Material>("Unlit/Transparent Colored", texture);
    if (isAdditive) {
        material = material->Copy();
        material->shader = "Unlit/Additive";
    }
    renderer.materials = {std::move(material)};
}

// ---- Each frame

void ParticleSystem::LateUpdate() {
    if (!IsPlaying()) return;
    const float seconds = Time::Delta();
    Move(seconds);
    if (isPlaying) Emit(seconds);
    lastPlace = Owner().Position();
    BuildMesh();
}

void ParticleSystem::Move(float seconds) {
    std::erase_if(particles, [&](Particle& particle) { return (particle.age += seconds) >= particle.lifetime; });
    const float slowed = std::exp(-drag * seconds);
    for (Particle& particle : particles) {
        particle.velocity = particle.velocity * slowed + gravity * seconds;
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.spin * seconds;
    }
}

void ParticleSystem::Emit(float seconds) {
    const float from = time;
    time += seconds;
    if (time < 0) return;
    const float until = std::min(time, duration);
    owed = std::min(owed + rate * std::max(until - std::max(from, 0.0f), 0.0f), static_cast<float>(maxParticles));
    const int count = static_cast<int>(owed);
    owed -= static_cast<float>(count);
    for (int i = 1; i <= count; ++i) EmitSome(1, static_cast<float>(i) / static_cast<float>(count));
    for (const Burst& burst : bursts) {
        const bool isDue = burst.time <= until && (burst.time > from || from <= 0);
        if (isDue) EmitSome(DrawWhole(Draw(burst.count)), 1);
    }
    if (time < duration) return;
    isPlaying = loop;
    time = 0;
}

// Emits particles at a point between the object's place in the last frame and its present one.
void ParticleSystem::EmitSome(int count, float part) {
    if (!isEmitting) return;
    const vec2 place = Owner().Position(),
               origin = space == Space::World ? lastPlace + (place - lastPlace) * part : vec2(0);
    const float scale = space == Space::World ? Owner().Scale().x : 1;
    const float turned = space == Space::World ? EulerOf(Owner().Rotation()).z : 0;
    for (; count > 0 && LiveCount() < maxParticles; --count) {
        vec2 offset;
        do offset = {Draw({-1, 1}), Draw({-1, 1})};
        while (shape != Shape::Box && glm::dot(offset, offset) > 1);
        if (shape == Shape::Ring) offset = glm::length(offset) > 0 ? glm::normalize(offset) : vec2(1, 0);
        offset *= extent;
        float heading = direction + Draw({-spread / 2, spread / 2});
        if (flyOutwards && offset != vec2(0)) heading = DirectionToDegrees(offset);
        const float angle = glm::radians(heading + turned), turn = glm::radians(turned);
        const vec2 way(std::cos(angle), std::sin(angle));
        const vec2 shift(std::cos(turn) * offset.x - std::sin(turn) * offset.y,
                         std::sin(turn) * offset.x + std::cos(turn) * offset.y);
        particles.push_back({.position = origin + shift * scale,
                             .velocity = way * Draw(speed) * scale,
                             .age = 0,
                             .lifetime = std::max(Draw(lifetime), 0.001f),
                             .size = Draw(size) * scale,
                             .rotation = Draw(rotation) + turned,
                             .spin = Draw(spin),
                             .color = (colors.empty() ? Color::white : colors[random() % colors.size()]) * tint,
                             .sprite = static_cast<std::uint32_t>(random() % sprites.size())});
    }
}

float ParticleSystem::Draw(NumberRange range) {
    if (range.low == range.high) return range.low;
    return range.low +
           (range.high - range.low) * static_cast<float>(random()) / static_cast<float>(std::minstd_rand::max());
}
int ParticleSystem::DrawWhole(float number) {
    return static_cast<int>(std::clamp(std::nearbyint(number), 0.0f, static_cast<float>(maxParticles)));
}

void ParticleSystem::BuildMesh() {
    auto& renderer = Owner().Need<MeshRenderer>();
    if (!renderer.mesh) return;
    Mesh& mesh = *renderer.mesh;
    mesh.Clear();
    mesh.submeshes.resize(1);
    const mat4 toLocal = space == Space::World ? glm::inverse(Owner().ToWorld()) : mat4(1);
    const float depth = space == Space::World ? Owner().Position().z : 0;
    for (const Particle& particle : particles) {
        const float life = particle.age / particle.lifetime;
        const float height = particle.size * (sizeOverLife.IsEmpty() ? 1 : sizeOverLife.Evaluate(life)) / 2;
        Color color = endColor ? Lerp(particle.color, *endColor, life) : particle.color;
        if (!alphaOverLife.IsEmpty()) color.a *= alphaOverLife.Evaluate(life);
        const auto& [region, aspect] = sprites[particle.sprite];
        const float angle = glm::radians(pointAhead ? DirectionToDegrees(particle.velocity) : particle.rotation);
        const vec2 right = vec2(std::cos(angle), std::sin(angle)) * height * aspect,
                   up = vec2(-std::sin(angle), std::cos(angle)) * height;
        const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        for (const vec2 corner : {vec2(-1, -1), vec2(-1, 1), vec2(1, 1), vec2(1, -1)}) {
            mesh.vertices.emplace_back(toLocal * vec4(particle.position + right * corner.x + up * corner.y, depth, 1));
            mesh.uvs.emplace_back(region.x + region.width * (corner.x + 1) / 2,
                                  region.y + region.height * (corner.y + 1) / 2);
        }
        mesh.colors.resize(mesh.vertices.size(), color);
        for (const std::uint32_t index : {0, 1, 2, 0, 2, 3}) mesh.submeshes[0].push_back(first + index);
    }
    mesh.Changed();
}
