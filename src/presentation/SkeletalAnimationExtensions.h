#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Curve.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "runtime/Routine.h"

// What the game does with puppets beyond playing an animation: it plays parts of them, between times or named events,
// and waits for events. The routines work on track 0, and leave what they have started playing.
namespace SkeletalAnimationExtensions {

// The times of an animation's events with this name. GetEventTime gives the last one, or -1 when there is none, and
// GetEventTimings gives all.
float GetEventTime(const SkeletalAnimation& skeleton, const std::string& animation, const std::string& event);
std::vector<float> GetEventTimings(const SkeletalAnimation& skeleton, const std::string& animation,
                                   const std::string& event);
// Loops within an animation begin at an event "...start" and end at one of the same stem with "end".
std::string GetRandomStartOfLoopEventName(const SkeletalAnimation& skeleton, const std::string& animation);
std::string GetEndOfLoopEventName(const SkeletalAnimation& skeleton, const std::string& animation,
                                  const std::string& startOfLoop, bool getRandomIfMultiple = false);

// Plays the animation from this event on, and returns the time of the event. If there is no such event, nothing is
// played, and the result is 0.
float PlayStartingFromEvent(SkeletalAnimation& skeleton, const std::string& animation, const std::string& startEvent);

// Colours that no animation sets. Slots that are not there are left out.
void TrySetSlotColor(SkeletalAnimation& skeleton, const std::string& slot, Color color);
void TryShowSlot(SkeletalAnimation& skeleton, const std::string& slot, bool show);

// Keeps what plays on track 0 between two times for as long as the subscription lives.
[[nodiscard]] Subscription HoldLoop(SkeletalAnimation& skeleton, std::shared_ptr<TrackEntry> entry, float start,
                                    float end);

// These routines wait for an event. They also end when the present animation is over or replaced, or its puppet is
// destroyed.
Routine PlayUntilEvent(Handle<SkeletalAnimation> skeleton, std::string animation, std::string event);
Routine WaitForEvent(Handle<SkeletalAnimation> skeleton, std::string event);
// Plays until the event. `duration` is called first, with the seconds that this will take.
Routine WaitUntilEvent(Handle<SkeletalAnimation> skeleton, std::string animation, std::string event,
                       std::function<void(float)> duration);

// Plays a part of an animation within this duration, and repeats it if asked to. After several repeats the puppet is
// back at the beginning of that part.
Routine PlayTimeline(Handle<SkeletalAnimation> skeleton, std::string animation, float startTime, float endTime,
                     float duration, int repeatCount = 1, Curve curve = {});
Routine PlayTimeline(Handle<SkeletalAnimation> skeleton, std::string animation, std::string startEvent,
                     std::string endEvent, float duration, int repeatCount = 1, Curve curve = {});
// Without a duration it loops until its fiber ends.
Routine PlayLoopBetweenEvents(Handle<SkeletalAnimation> skeleton, std::string animation, std::string startEvent,
                              std::string endEvent, float duration = 0);

}  // namespace SkeletalAnimationExtensions
