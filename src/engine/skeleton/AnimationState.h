#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string_view>

#include "base/Event.h"
#include "engine/skeleton/Skeleton.h"

// Something that an animation says at one of its times: "Bite".
struct SkeletonEvent {
    const SkeletonData::EventKey& key;
    double time;  // of the entry
};

// One play of an animation. It stays valid after it has been replaced; then it no longer moves anything.
class TrackEntry {
public:
    TrackEntry(std::shared_ptr<const SkeletonData> data, const SkeletonData::Animation& animation, bool loop,
               float mixDuration)
        : animation(animation),
          endTime(animation.duration),
          loop(loop),
          mixDuration(mixDuration),
          data(std::move(data)) {}

    const SkeletonData::Animation& animation;
    float endTime;
    bool loop;  // when it doesn't, it holds its last pose
    float timeScale = 1, weight = 1;
    float mixDuration;  // in which it takes over from the animation before it

    // Seconds since its beginning, growing on from loop to loop. Writing it passes over the events between.
    double Time() const { return time; }
    void SetTime(double value);
    // The time of the pose within the animation.
    float PoseTime() const;

    Event<const SkeletonEvent&> event;
    Event<> started;
    Event<> ended;  // once: when it has played, or when it is replaced before that

private:
    friend class AnimationState;
    std::shared_ptr<const SkeletonData> data;  // that the animation belongs to
    double time = 0, heard = -1;               // events up to here have been told
    bool hasEnded = false;
};

// What plays on a puppet. Each track plays one animation after another; higher tracks lie over lower ones.
class AnimationState {
public:
    AnimationState(std::shared_ptr<const SkeletonData> data, float defaultMix)
        : data(std::move(data)), defaultMix(defaultMix) {}
    AnimationState(const AnimationState&) = delete;
    AnimationState& operator=(const AnimationState&) = delete;

    // Plays it at once, in place of all that the track had. An unknown animation is an error.
    std::shared_ptr<TrackEntry> Set(int track, std::string_view animation, bool loop);
    // Plays it after what is there: so many seconds after the beginning of the one before it, or without a delay in
    // time for its end. Of one that loops, that is the end of the present loop.
    std::shared_ptr<TrackEntry> Add(int track, std::string_view animation, bool loop, float delay = 0);
    void Clear(int track);
    // Null when nothing plays.
    std::shared_ptr<TrackEntry> Current(int track) const;

    // Moves on, and tells what happens on the way.
    void Update(float seconds);
    void Apply(Skeleton& skeleton);

    // Each with its track, while the entry is still the current one.
    Event<int> started, ended;
    Event<int, const SkeletonEvent&> event;

private:
    struct Next {
        std::shared_ptr<TrackEntry> entry;
        double start;  // on the clock of the one before it
    };
    struct Track {
        std::shared_ptr<TrackEntry> current, leaving;
        std::deque<Next> queue;
        float mixTime = 0;
    };

    std::shared_ptr<TrackEntry> Make(std::string_view animation, bool loop) const;
    void Begin(int number, std::shared_ptr<TrackEntry> entry, double time);
    void End(int number);
    void TellEvents(int number, const std::shared_ptr<TrackEntry>& entry);

    std::shared_ptr<const SkeletonData> data;
    float defaultMix;
    std::map<int, Track> tracks;
};
