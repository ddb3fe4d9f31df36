// Companions of a puppet, for templates: they tint it, start it somewhere, and let other things happen with its events.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/particles/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "engine/skeleton/SkeletalAnimation.h"

using SlotFilter = std::function<bool(const Skeleton::Slot&)>;

// Gives a puppet its colour when it appears.
class SkeletalColorizer : public Component {
public:
    static void Describe(Description<SkeletalColorizer>& type);

    Color GetColor() const { return color; }
    void SetColor(Color color);
    // Colours the slots that the filter accepts; the others get the colour of this component.
    void SetSlotsColor(Color color, const SlotFilter& filter = {});

protected:
    void Enabled() override { SetColor(color); }

private:
    Color color = Color::white;
};

// Lets slots of a puppet swing between two colours: something blinks.
class SkeletalColorPulsator : public Component {
public:
    static void Describe(Description<SkeletalColorPulsator>& type);

    void SetSlotFilter(SlotFilter filter) { slotFilter = std::move(filter); }
    Color colorA = Color::white, colorB{1, 1, 1, 0};  // by itself it begins with the colour of the puppet

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    float speed = 1, bias = 1, phase = 0;
    double elapsed = 0;
    Color startColor = Color::white;
    SlotFilter slotFilter;
};

// Keeps the colour of a puppet.
class SkeletonColorer : public Component {
public:
    static void Describe(Description<SkeletonColorer>& type);
    Color color = Color::white;

protected:
    void Update() override { Owner().Need<SkeletalAnimation>().SetColor(color); }
};

// Starts the animation at a part of its length.
class SkeletalSetTime : public Component {
public:
    static void Describe(Description<SkeletalSetTime>& type);
    void SetSkeletonAnimationStartTime();
    float startTime = 0;

protected:
    void Enabled() override { SetSkeletonAnimationStartTime(); }
};

// Starts the animation some seconds in.
class SkeletonAnimationDelay : public Component {
public:
    static void Describe(Description<SkeletonAnimationDelay>& type);

protected:
    void Started() override;

private:
    float delay = 0;
};

// Plays an animation over the others each time the puppet appears.
class SkeletalEntrance : public Component {
public:
    static void Describe(Description<SkeletalEntrance>& type);

protected:
    void Enabled() override;

private:
    std::string animationName;
};

// Loops a part of an animation, given in frames at 30 a second.
class SkeletalTimelineAnimation : public Component {
public:
    static void Describe(Description<SkeletalTimelineAnimation>& type);

protected:
    void Started() override;

private:
    Handle<SkeletalAnimation> skeletalAnimation;
    std::string animationName;
    float startFrame = 0, endFrame = 0;
    Subscription loop;
};

// Switches objects and particles on or off when an animation says something, or ends.
class SkeletalPivotEnabler : public Component {
public:
    enum class EventType : int { SkeletonEvent = 0, AnimEnded = 1 };
    struct Pivot {
        static void Describe(Description<Pivot>& type);
        void TryEnable(const std::string& animation, const std::string& event, EventType type) const;

        Handle<SceneObject> pivot;
        Handle<ParticleSystem> particleSystem;
        std::string animName, eventName;
        bool enable = false;
        EventType eventType = EventType::SkeletonEvent;
    };
    static void Describe(Description<SkeletalPivotEnabler>& type);

protected:
    void Update() override;

private:
    Handle<SkeletalAnimation> skeletalAnimation;
    std::vector<Pivot> pivots;
    bool isInitialized = false;
    Subscription events, ends;
};

// Plays particles when an animation passes an event, once for each time that it is played.
class ParticleSystemSkeletonEventTrigger : public Component {
public:
    static void Describe(Description<ParticleSystemSkeletonEventTrigger>& type);
    void TriggerParticles();

protected:
    void Started() override;
    void Update() override;

private:
    std::vector<Handle<ParticleSystem>> particles;
    Handle<SkeletalAnimation> skeletalAnimation;
    std::string triggerAnimationName, triggerEventName;
    bool disableSelfOnTrigger = false;
    float eventTime = -1;
    double lastUpdateTime = 0;
};

// Let whoever places a copy of a template choose the animation, or the skin, of the puppet in it.
class ExposeSkeletonForInstantiator : public Component {
public:
    static void Describe(Description<ExposeSkeletonForInstantiator>& type);
    std::string AnimationName() const { return skeleton ? skeleton->AnimationName() : ""; }
    void SetAnimationName(std::string name);

private:
    Handle<SkeletalAnimation> skeleton;
};
class ExposeSkeletalAnimationForInstantiator : public Component {
public:
    static void Describe(Description<ExposeSkeletalAnimationForInstantiator>& type);
    std::string AnimationName() const { return Owner().Need<SkeletalAnimation>().AnimationName(); }
    void SetAnimationName(std::string name) { Owner().Need<SkeletalAnimation>().SetAnimationName(std::move(name)); }
};
class ExposeSkeletalSkinForInstantiator : public Component {
public:
    static void Describe(Description<ExposeSkeletalSkinForInstantiator>& type);
    std::string SkinName() const { return skeletonAnimation ? skeletonAnimation->SkinName() : ""; }
    void SetSkinName(std::string name);

private:
    Handle<SkeletalAnimation> skeletonAnimation;
};
