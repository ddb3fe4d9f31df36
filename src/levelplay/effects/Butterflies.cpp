#include "levelplay/effects/Butterflies.h"

#include <cmath>
#include <numbers>

#include "engine/app/Time.h"
#include "runtime/Random.h"

void ButterflyParticle::Describe(Description<ButterflyParticle>& type) {
    type.Extends<Component>()
        .Field("sprite", &ButterflyParticle::sprite)
        .Field("spriteNames", &ButterflyParticle::spriteNames)
        .Field("fadeCurve", &ButterflyParticle::fadeCurve)
        .Field("beatsPerSecond", &ButterflyParticle::beatsPerSecond);
}

void ButterflyParticle::Created() {
    if (!spriteNames.empty()) sprite->SetSpriteName(PickRandom(spriteNames));
}

void ButterflyParticle::TriggerStandard(float life, vec2 newVelocity) {
    isAlive = true;
    isInSwarm = false;
    age = 0;
    duration = life;
    velocity = newVelocity;
    Face(velocity.x);
}

void ButterflyParticle::TriggerSwarmMode(float newSpeed, float newRadius) {
    isAlive = isInSwarm = true;
    speed = newSpeed;
    radius = newRadius;
    target = {GlobalRandom::Range(-radius, radius), GlobalRandom::Range(-radius, radius)};
    Owner().SetLocalPosition({target, 0});
}

void ButterflyParticle::Face(float x) { isMirrored = x < 0; }

void ButterflyParticle::FlyOn(float seconds) {
    const vec3 place = Owner().LocalPosition();
    if (!isInSwarm) return Owner().SetLocalPosition(place + vec3(velocity * seconds, 0));
    const vec2 way = target - vec2(place);
    const float step = speed * seconds, left = glm::length(way);
    if (step < left) return Owner().SetLocalPosition(place + vec3(way / left * step, 0));
    Owner().SetLocalPosition({target, place.z});
    target = {GlobalRandom::Range(-radius, radius), GlobalRandom::Range(-radius, radius)};
    Face(target.x - place.x);
}

void ButterflyParticle::Update() {
    if (!isAlive) return;
    age += Time::Delta();
    FlyOn(Time::Delta());
    const float beat = 0.25f + 0.75f * std::abs(std::cos(age * beatsPerSecond * std::numbers::pi_v<float>));
    sprite->Owner().SetLocalScale({isMirrored ? -beat : beat, 1, 1});
    if (isInSwarm) return;
    sprite->SetAlpha(fadeCurve.IsEmpty() ? 1 : fadeCurve.Evaluate(age / duration));
    isAlive = age < duration;
}

// ---- The pool

void ButterflyParticlePool::Describe(Description<ButterflyParticlePool>& type) {
    type.Extends<Component>()
        .Field("butterfly", &ButterflyParticlePool::butterfly)
        .Field("startSize", &ButterflyParticlePool::startSize);
}

void ButterflyParticlePool::Created() {
    instance = this;
    pool = std::make_unique<ObjectPool>(Owner());
    if (butterfly) pool->Preload(*butterfly, startSize);
}
void ButterflyParticlePool::Destroyed() {
    if (instance == this) instance = nullptr;
}

void ButterflyParticlePool::TriggerButterfly(vec3 position, float life, vec2 velocity) {
    if (!instance || !instance->butterfly) return;
    SceneObject& object = instance->pool->Spawn(*instance->butterfly);
    object.SetLayerOfTree(instance->Owner().Layer());
    object.SetPosition(position);
    auto& particle = object.Need<ButterflyParticle>();
    particle.TriggerStandard(life, velocity);
    instance->active.push_back(&particle);
}

void ButterflyParticlePool::Update() {
    std::erase_if(active, [this](const Handle<ButterflyParticle>& particle) {
        if (particle && !particle->IsFinished()) return false;
        if (particle) pool->Despawn(particle->Owner());
        return true;
    });
}

void ButterflyParticleSwarm::Describe(Description<ButterflyParticleSwarm>& type) {
    type.Extends<Component>()
        .Field("butterfly", &ButterflyParticleSwarm::butterfly)
        .Field("amount", &ButterflyParticleSwarm::amount)
        .Field("radius", &ButterflyParticleSwarm::radius);
}
void ButterflyParticleSwarm::Started() {
    for (int i = 0; butterfly && i < amount; ++i) {
        SceneObject& object = SceneObject::Clone(*butterfly, &Owner());
        object.SetLayerOfTree(Owner().Layer());
        object.Need<ButterflyParticle>().TriggerSwarmMode(GlobalRandom::Range(50.0f, 100.0f), radius);
    }
}
