#include "levelplay/screen/scenery/Scenery.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "base/Errors.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "levelplay/session/LevelVisuals.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

// ---- The sky

void SkyBackground::Layer::Describe(Description<Layer>& type) {
    type.Field("transform", &Layer::transform).Field("moveFactor", &Layer::moveFactor);
}
void SkyBackground::Describe(Description<SkyBackground>& type) {
    type.Extends<Component>()
        .Field("emptyArea", &SkyBackground::emptyArea)
        .Field("layers", &SkyBackground::layers)
        .Field("land", &SkyBackground::land)
        .Field("landHeight", &SkyBackground::landHeight)
        .Field("maxScale", &SkyBackground::maxScale)
        .Field("music", &SkyBackground::music);
}

void SkyBackground::Initialize(SceneObject& parallaxPoint) {
    parallaxTransform = &parallaxPoint;
    restHeight = 0;
    for (Layer& layer : layers) layer.source = layer.transform->LocalPosition();
}

// Moves the layers with the board. While the board rests, they are where their template puts them.
void SkyBackground::Update() {
    if (land) {
        const vec2 size = emptyArea->Size();
        const float most = std::max(maxScale, size.x / landWidth);  // wide views have room for all of it
        land->SetLocalScale(vec3(vec2(std::clamp(size.y / landHeight, 1.0f, most)), 1));
    }
    if (!parallaxTransform) return;
    const float moved = parallaxTransform->LocalPosition().y - restHeight;
    if (moved == 0) return;
    for (const Layer& layer : layers)
        layer.transform->SetLocalPosition(layer.transform->LocalPosition() + vec3(0, moved * layer.moveFactor, 0));
    restHeight += moved;
}

void WorldInstantiator::Describe(Description<WorldInstantiator>& type) {
    type.Extends<UIInstantiator>().Field("world", &WorldInstantiator::world);
}

SceneObject* WorldInstantiator::Load(const std::string& name) {
    static std::string loaded;
    const std::string wanted = "Worlds/" + name;
    if (wanted != loaded) {
        if (!loaded.empty()) Resources::UnloadTemplate(loaded);
        Resources::UnloadUnused();
        loaded = wanted;
    }
    return Resources::LoadTemplate(wanted);
}

SkyBackground& WorldInstantiator::Show(const std::string& name) {
    prefab = Load(name.empty() ? world : name);
    if (!prefab) Fail("there is no world '{}'", name);
    CreateInstance();
    return GetInstance()->Need<SkyBackground>();
}

// ---- Lanes

void LaneAnimation::ParticleType::Describe(Description<ParticleType>& type) {
    type.Field("pivot", &ParticleType::pivot)
        .Field("minTime", &ParticleType::minTime)
        .Field("maxTime", &ParticleType::maxTime)
        .Field("probability", &ParticleType::probability);
}
void LaneAnimation::Describe(Description<LaneAnimation>& type) {
    type.Extends<Component>()
        .Field("particleTypes", &LaneAnimation::particleTypes)
        .Field("startTransform", &LaneAnimation::startTransform)
        .Field("endTransform", &LaneAnimation::endTransform)
        .Field("emitImmediately", &LaneAnimation::emitImmediately)
        .Field("flip", &LaneAnimation::flip)
        .Field("mirrorWithDirection", &LaneAnimation::mirrorWithDirection)
        .Field("minEmission", &LaneAnimation::minEmission)
        .Field("maxEmission", &LaneAnimation::maxEmission)
        .Field("maxParticles", &LaneAnimation::maxParticles)
        .Field("minFrequency", &LaneAnimation::minFrequency)
        .Field("maxFrequency", &LaneAnimation::maxFrequency);
}

void LaneAnimation::Started() {
    start = startTransform->LocalPosition();
    end = endTransform->LocalPosition();
    if (flip) std::swap(start, end);
    for (const ParticleType& type : particleTypes) type.pivot->SetActive(false);
}

void LaneAnimation::Disabled() {
    for (const Particle& particle : active) {
        if (particle.object) particle.object->Destroy();
    }
    active.clear();
}

// Sends the next group when the last one is entirely on the lane.
void LaneAnimation::Update() {
    if (particleTypes.empty()) return;
    if (std::ranges::all_of(active, [](const Particle& particle) { return particle.position > particle.width; })) {
        if (emitImmediately || emitProgress > nextEmitTime) {
            emitImmediately = false;
            emitProgress = 0;
            nextEmitTime = GlobalRandom::Range(minFrequency, maxFrequency);
            Emit(GlobalRandom::Range(minEmission, maxEmission + 1));
        }
        if (static_cast<int>(active.size()) < maxParticles) emitProgress += Time::Delta();
    }
    Move(Time::Delta());
}

// Sends things in a line. None is faster than the one before it, and none comes twice while there are others.
void LaneAnimation::Emit(int count) {
    std::vector<int> used;
    float behind = 0, limit = std::numeric_limits<float>::max();
    for (int i = 0; i < count; ++i) {
        Lottery<int> lottery;
        for (int type = 0; type < std::ssize(particleTypes); ++type) {
            const bool isLeft = used.size() >= particleTypes.size() || std::ranges::find(used, type) == used.end();
            if (isLeft) lottery.Add(particleTypes[static_cast<std::size_t>(type)].probability, type);
        }
        used.push_back(lottery.PickRandomItem());
        const ParticleType& type = particleTypes[static_cast<std::size_t>(used.back())];
        SceneObject& object = SceneObject::Clone(*type.pivot, &Owner());
        object.SetActive(true);
        object.SetLayerOfTree(Owner().Layer());
        limit = std::min(limit, 1 / GlobalRandom::Range(type.minTime, type.maxTime));
        const float width =
            GetElementSize(object).x * object.LocalScale().x / std::max(1.0f, glm::distance(start, end));
        if (mirrorWithDirection && end.x > start.x) object.SetLocalScale(object.LocalScale() * vec3(-1, 1, 1));
        active.push_back({&object, width, limit, behind});
        behind -= width;
    }
}

// Moves all things on. One that catches up with the next slows down.
void LaneAnimation::Move(float seconds) {
    for (std::size_t i = 0; i < active.size(); ++i) {
        Particle& particle = active[i];
        if (i > 0) {
            const Particle& front = active[i - 1];
            if (front.speed < particle.speed &&
                std::abs(front.position - front.width - particle.position) < particle.speed * 0.2f)
                particle.speed += (front.speed - particle.speed) * std::min(1.0f, seconds * 8);
        }
        particle.position += particle.speed * seconds;
        particle.object->SetLocalPosition(start + (end - start) * (particle.position - particle.width / 2));
    }
    std::erase_if(active, [](const Particle& particle) {
        if (particle.position < particle.width + 1) return false;
        particle.object->Destroy();
        return true;
    });
}

// ---- Kittens

void WalkingKitten::Describe(Description<WalkingKitten>& type) {
    type.Extends<Component>()
        .Field("skeleton", &WalkingKitten::skeleton)
        .Field("skins", &WalkingKitten::skins)
        .Field("happy", &WalkingKitten::happy)
        .Field("idle", &WalkingKitten::idle);
}

void WalkingKitten::Initialize(std::function<vec3()> function) {
    targetFunction = std::move(function);
    if (!skins.empty()) skeleton->SetSkinName(PickRandom(skins));
    animFiber.Start(Live());
}

Routine WalkingKitten::Live() {
    Owner().SetLocalPosition(targetFunction());
    skeleton->PlayAnimation(0, idle, true);
    co_yield FiberHelper::Wait(GlobalRandom::Range(0.0f, 0.3f));
    while (true) {
        skeleton->PlayAnimation(0, happy, false);
        skeleton->AddAnimationInQueue(0, idle, true);
        co_yield FiberHelper::Wait(static_cast<float>(GlobalRandom::Range(2, 5)));
        co_yield Walk(Owner().LocalPosition(), targetFunction());
    }
}

Routine WalkingKitten::Walk(vec3 from, vec3 to) {
    const auto& visuals = LevelVisuals::Instance();
    const float steps = glm::distance(vec2(from), vec2(to)) / visuals.kittenWalkStepLength, hops = std::ceil(steps);
    if (steps <= 0) co_return;
    SceneObject& feet = skeleton->Owner();
    const vec3 rest = feet.LocalPosition(), size = feet.LocalScale();
    const float side = to.x < from.x ? -1.0f : 1.0f;
    co_yield FiberAnimation::Animate(steps * 0.3f, [=, this, &feet, &visuals](float t) {
        const float wave = std::numbers::pi_v<float> * t * hops,
                    squash = std::clamp(std::abs(std::sin(wave - 0.4f)), 0.0f, 1.0f);
        Owner().SetLocalPosition({FiberAnimation::LerpNoClamp(vec2(from), vec2(to), t), Owner().LocalPosition().z});
        feet.SetLocalPosition(rest + vec3(0, std::abs(std::sin(wave)) * visuals.kittenWalkHeight, 0));
        feet.SetLocalScale(size * vec3((1 - 0.2f * squash) * side, 1 + 0.2f * squash, 1));
    });
    feet.SetLocalPosition(rest);
    feet.SetLocalScale(size);
}

void KittenArea::Describe(Description<KittenArea>& type) {
    type.Extends<Component>()
        .Field("walkingAreaQuadVertices", &KittenArea::walkingAreaQuadVertices)
        .Field("kittenTemplate", &KittenArea::kittenTemplate)
        .Field("amount", &KittenArea::amount)
        .Field("zSortSpan", &KittenArea::zSortSpan);
}

void KittenArea::Started() {
    for (int i = 0; kittenTemplate && i < amount; ++i) {
        SceneObject& object = SceneObject::Clone(*kittenTemplate, &Owner());
        object.SetActive(true);
        object.SetLayerOfTree(Owner().Layer());
        kittens.push_back(&object.Need<WalkingKitten>());
        kittens.back()->Initialize([this] { return RandomPoint(); });
    }
}

vec3 KittenArea::RandomPoint() const {
    const float u = GlobalRandom::Value(), w = GlobalRandom::Value();
    const auto corner = [this](std::size_t index) { return walkingAreaQuadVertices.at(index)->LocalPosition(); };
    return glm::mix(glm::mix(corner(0), corner(1), u), glm::mix(corner(3), corner(2), u), w);
}

void KittenArea::Update() {
    for (const auto& kitten : kittens) kitten->Step();
    std::ranges::stable_sort(kittens, {}, [](const auto& kitten) { return kitten->Owner().LocalPosition().y; });
    for (std::size_t i = 0; i < kittens.size(); ++i) {
        const vec3 place = kittens[i]->Owner().LocalPosition();
        kittens[i]->Owner().SetLocalPosition(
            {place.x, place.y,
             zSortSpan.x + (zSortSpan.y - zSortSpan.x) * static_cast<float>(i) / static_cast<float>(kittens.size())});
    }
}
