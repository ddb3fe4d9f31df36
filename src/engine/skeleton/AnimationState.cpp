/*
 * Plays animations on numbered tracks and poses a skeleton from them. Set and Add make entries,
 * which start at once or wait in the track's queue; Update moves the clocks, tells the events
 * passed and starts the next entry when its time has come; Apply then lays the tracks over one
 * another, lower numbers first. Listeners are called in the middle of this and may change the same
 * track, so the code looks again at what is current after calling them.
 */
#include "engine/skeleton/AnimationState.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Errors.h"

// ---- An entry

void TrackEntry::SetTime(double value) {
    // The same time again leaves heard alone, so events already told there are not repeated.
    if (value == time) return;
    time = value;
    // Events at exactly this time are still to come.
    heard = std::nextafter(value, -std::numeric_limits<double>::max());
}

float TrackEntry::PoseTime() const {
    if (endTime <= 0) return 0;
    // With an endTime of 2, time 5 gives 1 in a loop and 2 without one.
    return static_cast<float>(loop ? time - endTime * std::floor(time / endTime) : std::min<double>(time, endTime));
}

// ---- What plays

std::shared_ptr<TrackEntry> AnimationState::Make(std::string_view name, bool loop) const {
    const auto* animation = data->FindAnimation(name);
    if (!animation) Fail("the puppet '{}' has no animation '{}'", data->Path(), name);
    return std::make_shared<TrackEntry>(data, *animation, loop, defaultMix);
}

std::shared_ptr<TrackEntry> AnimationState::Current(int number) const {
    const auto track = tracks.find(number);
    return track == tracks.end() ? nullptr : track->second.current;
}

void AnimationState::Begin(int number, std::shared_ptr<TrackEntry> entry, double time) {
    Track& track = tracks[number];
    // Only one entry can be leaving: if a mix was still running, the older one drops out at once.
    track.leaving = std::exchange(track.current, entry);
    track.mixTime = static_cast<float>(time);
    // heard stays at -1, so the next Update also tells the events between 0 and this time.
    entry->time = time;
    started.Raise(number);
    entry->started.Raise();
}

void AnimationState::End(int number) {
    const auto entry = tracks[number].current;
    // Marked before the listeners run, so a call from one of them cannot raise the end twice.
    if (!entry || std::exchange(entry->hasEnded, true)) return;
    ended.Raise(number);
    entry->ended.Raise();
}

std::shared_ptr<TrackEntry> AnimationState::Set(int number, std::string_view animation, bool loop) {
    // Made first: an unknown name throws while the track is still untouched.
    auto entry = Make(animation, loop);
    End(number);
    // A listener of the end may have queued other animations. They are dropped.
    tracks[number].queue.clear();
    Begin(number, entry, 0);
    return entry;
}

std::shared_ptr<TrackEntry> AnimationState::Add(int number, std::string_view animation, bool loop, float delay) {
    Track& track = tracks[number];
    const auto before = track.queue.empty() ? track.current : track.queue.back().entry;
    if (!before) return Set(number, animation, loop);
    auto entry = Make(animation, loop);
    double start = delay;
    if (delay <= 0) {
        const double loops = before->loop && before->endTime > 0 ? std::floor(before->time / before->endTime) : 0;
        // Looping with an endTime of 2, at time 5 and with a mix of 0.2: two loops are over, so it
        // starts at 2 * 3 - 0.2 = 5.8. A negative delay moves that earlier.
        start = before->endTime * (loops + 1) - entry->mixDuration + delay;
    }
    track.queue.push_back({entry, std::max(start, before->time)});
    return entry;
}

void AnimationState::Clear(int number) {
    End(number);
    tracks[number] = {};
}

// ---- Its time

void AnimationState::Update(float seconds) {
    // Listeners may add tracks meanwhile: a map keeps its references valid, and Clear empties a
    // track without erasing it.
    for (auto& [number, track] : tracks) {
        // This copy keeps the entry alive when a listener replaces it.
        const auto entry = track.current;
        if (!entry) continue;
        track.mixTime += seconds;
        if (track.leaving) track.leaving->time += seconds * track.leaving->timeScale;
        entry->time += seconds * entry->timeScale;
        if (seconds != 0) TellEvents(number, entry);
        if (track.current != entry) continue;
        if (!entry->loop && entry->time >= entry->endTime) End(number);
        if (track.current != entry || track.queue.empty() || entry->time < track.queue.front().start) continue;
        End(number);
        if (track.current != entry || track.queue.empty()) continue;
        const Next next = track.queue.front();
        track.queue.pop_front();
        // What ran over is carried on: a start of 5.8 noticed at 5.9 begins at 0.1. The limit of
        // one step matters when the old clock ran faster or was set ahead.
        Begin(number, next.entry, std::min<double>(entry->time - next.start, std::max(seconds, 0.0f)));
    }
}

void AnimationState::TellEvents(int number, const std::shared_ptr<TrackEntry>& entry) {
    const double from = entry->heard, to = entry->time, length = entry->loop ? entry->endTime : 0;
    // Set before any listener runs, so that a change of it below shows that one has called
    // SetTime.
    entry->heard = to;
    const auto& keys = entry->animation.events;
    if (keys.empty() || to <= from) return;
    constexpr int mostLoops = 100;  // in one frame
    // Length 2, from 1.5 to 4.5: loops 0 to 2 are searched, and a key at 0.5 is told at 2.5 and
    // 4.5.
    const double first = length > 0 ? std::max(0.0, std::floor(from / length)) : 0;
    const double loops = length > 0 ? std::floor(to / length) - first : 0;
    for (int loop = 0; loop <= std::min<double>(loops, mostLoops); ++loop) {
        for (const auto& key : keys) {
            const double time = (first + loop) * length + key.time;
            if (time <= from || time > to || (length > 0 && key.time > length)) continue;
            const SkeletonEvent told{key, time};
            event.Raise(number, told);
            entry->event.Raise(told);
            // A listener may have started another animation, or gone to another time.
            if (Current(number) != entry || entry->heard != to) return;
        }
    }
}

void AnimationState::Apply(Skeleton& skeleton) {
    for (auto& [number, track] : tracks) {
        if (!track.current) continue;
        TrackEntry& entry = *track.current;
        float weight = entry.weight;
        if (track.leaving) {
            const float mixed = entry.mixDuration > 0 ? track.mixTime / entry.mixDuration : 1;
            if (mixed < 1) {
                // The leaving pose goes on at its full weight and the new one over it: 0.05 s into
                // a mix of 0.2 s counts a quarter.
                ApplyAnimation(skeleton, track.leaving->animation, track.leaving->PoseTime(), track.leaving->weight);
                weight *= mixed;
            } else {
                track.leaving = nullptr;
            }
        }
        ApplyAnimation(skeleton, entry.animation, entry.PoseTime(), weight);
    }
}
