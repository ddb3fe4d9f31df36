/*
 * Tints a puppet, sets where its animation begins, switches objects and particles along with it,
 * and exposes its animation and skin names as properties. The pulsator works through the colorizer
 * next to it, which writes to the skeleton's slots. The pivot enabler listens to the animation
 * state, whereas the particle trigger compares the track's time from one Update to the next. Both
 * need skeletalAnimation set before their first frame, since they subscribe or look up the event
 * time once.
 */
#include "presentation/SkeletalComponents.h"

#include <cmath>
#include <numbers>

#include "engine/app/Time.h"
#include "engine/scene/NeedsComponent.h"
#include "presentation/SkeletalAnimationExtensions.h"

// ---- Colours

void SkeletalColorizer::Describe(Description<SkeletalColorizer>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<SkeletalAnimation>()})
        .Field("color", &SkeletalColorizer::color);
}

void SkeletalColorizer::SetColor(Color value) { Owner().Need<SkeletalAnimation>().SetColor(value); }

// Moves the tint from the whole skeleton to its slots: the skeleton turns white, slots that pass
// the filter get value and the others the colorizer's own color. Without a filter each slot gets
// value.
void SkeletalColorizer::SetSlotsColor(Color value, const SlotFilter& filter) {
    SetColor(Color::white);
    auto* skeleton = Owner().Need<SkeletalAnimation>().GetSkeleton();
    if (!skeleton) return;
    for (Skeleton::Slot& slot : skeleton->slots) slot.color = filter && !filter(slot) ? color : value;
}

void SkeletalColorPulsator::Describe(Description<SkeletalColorPulsator>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<SkeletalColorizer>()})
        .Field("speed", &SkeletalColorPulsator::speed)
        .Field("bias", &SkeletalColorPulsator::bias)
        .Field("phase", &SkeletalColorPulsator::phase)
        .Field("colorA", &SkeletalColorPulsator::colorA)
        .Field("colorB", &SkeletalColorPulsator::colorB);
}

void SkeletalColorPulsator::Enabled() {
    // The colorizer's colour becomes both one end of the pulse and the colour to restore, so a
    // colorA set before is replaced whenever the component is enabled.
    colorA = startColor = Owner().Need<SkeletalColorizer>().GetColor();
    elapsed = 0;
}

void SkeletalColorPulsator::Disabled() {
    auto& colorizer = Owner().Need<SkeletalColorizer>();
    // Must come before SetColor, because SetSlotsColor itself turns the skeleton white.
    colorizer.SetSlotsColor(Color::white);
    colorizer.SetColor(startColor);
}

void SkeletalColorPulsator::Update() {
    // phase counts in whole turns and speed in turns per second. With phase 0.25 at the start the
    // sine is 1 and the result is colorB; with phase 0 it is 0, and a bias of 1 gives the colour
    // halfway. A larger bias stays nearer to colorA.
    const auto wave = static_cast<float>(std::sin(2 * std::numbers::pi * (phase + elapsed * speed)));
    elapsed += Time::Delta();
    Owner().Need<SkeletalColorizer>().SetSlotsColor(Lerp(colorA, colorB, std::pow(0.5f + 0.5f * wave, bias)),
                                                    slotFilter);
}

void SkeletonColorer::Describe(Description<SkeletonColorer>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<SkeletalAnimation>()})
        .Field("color", &SkeletonColorer::color);
}

// ---- Where an animation begins

void SkeletalSetTime::Describe(Description<SkeletalSetTime>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<SkeletalAnimation>()})
        .Field("startTime", &SkeletalSetTime::startTime);
}

void SkeletalSetTime::SetSkeletonAnimationStartTime() {
    // startTime is a share of the animation's length: 0.25 of 2 s is 0.5 s.
    if (const auto entry = Owner().Need<SkeletalAnimation>().Current()) entry->SetTime(startTime * entry->endTime);
}

void SkeletonAnimationDelay::Describe(Description<SkeletonAnimationDelay>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<SkeletalAnimation>()})
        .Field("delay", &SkeletonAnimationDelay::delay);
}

void SkeletonAnimationDelay::Started() {
    // delay is set as the track's time itself, so the animation begins that far in.
    if (const auto entry = Owner().Need<SkeletalAnimation>().Current()) entry->SetTime(delay);
}

void SkeletalEntrance::Describe(Description<SkeletalEntrance>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<SkeletalAnimation>()})
        .Field("animationName", &SkeletalEntrance::animationName);
}

void SkeletalEntrance::Enabled() { Owner().Need<SkeletalAnimation>().PlayAnimation(1, animationName, false); }

void SkeletalTimelineAnimation::Describe(Description<SkeletalTimelineAnimation>& type) {
    type.Extends<Component>()
        .Field("skeletalAnimation", &SkeletalTimelineAnimation::skeletalAnimation)
        .Field("animationName", &SkeletalTimelineAnimation::animationName)
        .Field("startFrame", &SkeletalTimelineAnimation::startFrame)
        .Field("endFrame", &SkeletalTimelineAnimation::endFrame);
}

// At 30 frames per second, frames 15 to 45 loop from 0.5 to 1.5 s. The range holds while the
// member loop is kept; if endFrame isn't after startFrame, HoldLoop gives none and the whole
// animation repeats.
void SkeletalTimelineAnimation::Started() {
    constexpr float framesPerSecond = 30;
    if (!skeletalAnimation) return;
    const auto entry = skeletalAnimation->PlayAnimation(0, animationName, true, true);
    entry->SetTime(startFrame / framesPerSecond);
    skeletalAnimation->Advance(0);
    loop = SkeletalAnimationExtensions::HoldLoop(*skeletalAnimation, entry, startFrame / framesPerSecond,
                                                 endFrame / framesPerSecond);
}

// ---- What happens with an animation

void SkeletalPivotEnabler::Pivot::Describe(Description<Pivot>& type) {
    type.Field("pivot", &Pivot::pivot)
        .Field("particleSystem", &Pivot::particleSystem)
        .Field("animName", &Pivot::animName)
        .Field("eventName", &Pivot::eventName)
        .Field("enable", &Pivot::enable)
        .Field("eventType", &Pivot::eventType);
}

// For AnimEnded the eventName isn't looked at, as an end comes with an empty event. A pivot
// switches in one direction only, given by enable, so turning something on and off again takes two
// of them.
void SkeletalPivotEnabler::Pivot::TryEnable(const std::string& animation, const std::string& event,
                                            EventType type) const {
    if (animation != animName || type != eventType || (type == EventType::SkeletonEvent && event != eventName)) return;
    if (pivot) pivot->SetActive(enable);
    if (!particleSystem) return;
    if (enable)
        particleSystem->Play();
    else
        particleSystem->Stop();
    particleSystem->SetEmission(enable);
}

void SkeletalPivotEnabler::Describe(Description<SkeletalPivotEnabler>& type) {
    type.Extends<Component>()
        .Field("skeletalAnimation", &SkeletalPivotEnabler::skeletalAnimation)
        .Field("pivots", &SkeletalPivotEnabler::pivots);
}

void SkeletalPivotEnabler::Update() {
    // Set before the checks, so the subscribing is tried in the first Update only; an animation
    // assigned later isn't noticed.
    if (std::exchange(isInitialized, true)) return;
    auto* state = skeletalAnimation ? skeletalAnimation->GetState() : nullptr;
    if (!state) return;
    const auto tell = [this, state](int track, const std::string& event, EventType type) {
        const std::string animation = state->Current(track)->animation.name;
        for (const Pivot& pivot : pivots) pivot.TryEnable(animation, event, type);
    };
    events = state->event.Subscribe(
        [tell](int track, const SkeletonEvent& event) { tell(track, event.key.name, EventType::SkeletonEvent); });
    ends = state->ended.Subscribe([tell](int track) { tell(track, "", EventType::AnimEnded); });
}

void ParticleSystemSkeletonEventTrigger::Describe(Description<ParticleSystemSkeletonEventTrigger>& type) {
    using Self = ParticleSystemSkeletonEventTrigger;
    type.Extends<Component>()
        .Field("particles", &Self::particles)
        .Field("skeletalAnimation", &Self::skeletalAnimation)
        .Field("triggerAnimationName", &Self::triggerAnimationName)
        .Field("triggerEventName", &Self::triggerEventName)
        .Field("disableSelfOnTrigger", &Self::disableSelfOnTrigger);
}

void ParticleSystemSkeletonEventTrigger::Started() {
    // Looked up once, so a triggerEventName changed later has no effect. If several events share
    // the name, it's the last one.
    if (skeletalAnimation)
        eventTime =
            SkeletalAnimationExtensions::GetEventTime(*skeletalAnimation, triggerAnimationName, triggerEventName);
}

void ParticleSystemSkeletonEventTrigger::Update() {
    const auto entry = skeletalAnimation ? skeletalAnimation->Current() : nullptr;
    if (!entry) return;
    const double time = entry->Time();
    // True in the Update in which the time crosses the event, such as from 0.9375 to 1 with an
    // event at 1. The lower bound is excluded, so the next Update, which starts from 1, doesn't
    // trigger again.
    const bool isPassing =
        eventTime > lastUpdateTime && eventTime <= time && entry->animation.name == triggerAnimationName;
    // Stored while other animations play, too. When the track's time jumps back, so does this, and
    // the event can be passed again.
    lastUpdateTime = time;
    if (isPassing) TriggerParticles();
}

void ParticleSystemSkeletonEventTrigger::TriggerParticles() {
    for (const auto& system : particles) {
        if (system) system->Play();
    }
    // Makes the trigger a single shot until it is enabled again.
    if (disableSelfOnTrigger) SetEnabled(false);
}

// ---- What a copy may choose

void ExposeSkeletonForInstantiator::Describe(Description<ExposeSkeletonForInstantiator>& type) {
    using Self = ExposeSkeletonForInstantiator;
    type.Extends<Component>()
        .Field("skeleton", &Self::skeleton)
        .Property("OctopusAnimation", &Self::SetAnimationName, &Self::AnimationName);
}
void ExposeSkeletonForInstantiator::SetAnimationName(std::string name) {
    if (skeleton) skeleton->SetAnimationName(std::move(name));
}

void ExposeSkeletalAnimationForInstantiator::Describe(Description<ExposeSkeletalAnimationForInstantiator>& type) {
    using Self = ExposeSkeletalAnimationForInstantiator;
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<SkeletalAnimation>()})
        .Property("AnimationName", &Self::SetAnimationName, &Self::AnimationName);
}

void ExposeSkeletalSkinForInstantiator::Describe(Description<ExposeSkeletalSkinForInstantiator>& type) {
    using Self = ExposeSkeletalSkinForInstantiator;
    type.Extends<Component>()
        .Field("skeletonAnimation", &Self::skeletonAnimation)
        .Property("SkinName", &Self::SetSkinName, &Self::SkinName);
}
void ExposeSkeletalSkinForInstantiator::SetSkinName(std::string name) {
    // An empty name leaves the skin as it is, whereas SetAnimationName above passes an empty name
    // on.
    if (skeletonAnimation && !name.empty()) skeletonAnimation->SetSkinName(std::move(name));
}
