#include "engine/animation/ClipAnimation.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/scene/SourceLine.h"

void ClipAnimation::Track::Describe(Description<Track>& type) {
    type.Field("target", &Track::target).Field("channel", &Track::channel).Field("curve", &Track::curve);
}
void ClipAnimation::Clip::Describe(Description<Clip>& type) {
    type.Field("name", &Clip::name).Field("loop", &Clip::loop).Field("tracks", &Clip::tracks);
}
void ClipAnimation::Describe(Description<ClipAnimation>& type) {
    type.Extends<Component>().Field("clips", &ClipAnimation::clips).Field("playOnStart", &ClipAnimation::playOnStart);
}

float ClipAnimation::Clip::Length() const {
    float length = 0;
    for (const Track& track : tracks) length = std::max(length, track.curve.Length());
    return length;
}

void ClipAnimation::Track::Show(float time) {
    if (!target) return;
    const float value = curve.Evaluate(time), step = value - std::exchange(added, value);
    vec3 place = target->LocalPosition(), scale = target->LocalScale();
    switch (channel) {
        case Channel::X:
            place.x += step;
            break;
        case Channel::Y:
            place.y += step;
            break;
        case Channel::Z:
            place.z += step;
            break;
        case Channel::Angle:
            return target->SetLocalAngle(target->LocalAngle() + step);
        case Channel::Scale:
            return target->SetLocalScale(value);
        case Channel::ScaleX:
            scale.x = value;
            break;
        case Channel::ScaleY:
            scale.y = value;
            break;
        case Channel::Alpha:
            target->SendToTree("SetAlpha", value);
            return;
        case Channel::Active:
            return target->SetActive(value >= 0.5f);
    }
    target->SetLocalPosition(place);
    target->SetLocalScale(scale);
}

const ClipAnimation::Clip* ClipAnimation::Find(std::string_view name) const {
    const auto found = std::ranges::find_if(clips, [&](const Clip& clip) { return name.empty() || clip.name == name; });
    if (found != clips.end()) return &*found;
    Log::Error("{} has no clip '{}'", Whereabouts(Owner()), name);
    return nullptr;
}

void ClipAnimation::Show(Clip& clip, float time) {
    for (Track& track : clip.tracks) track.Show(time);
}

void ClipAnimation::Play(std::string_view name) {
    playing = const_cast<Clip*>(Find(name));
    time = 0;
    if (playing) Show(*playing, 0);
}

void ClipAnimation::Sample(float at, std::string_view name) {
    if (auto* clip = const_cast<Clip*>(Find(name))) Show(*clip, at);
}

float ClipAnimation::Length(std::string_view name) const {
    const Clip* clip = Find(name);
    return clip ? clip->Length() : 0;
}

void ClipAnimation::Started() {
    if (playOnStart) Play();
}

void ClipAnimation::Update() {
    if (!playing) return;
    time += Time::Delta();
    const float length = playing->Length();
    const bool isOver = time >= length && !(playing->loop && length > 0);
    if (!isOver && time >= length) time = std::fmod(time, length);
    Show(*playing, time);
    if (isOver) playing = nullptr;
}
