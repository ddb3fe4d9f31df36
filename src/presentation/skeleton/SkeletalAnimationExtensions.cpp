/*
 * Finds named events in an animation's data and plays, loops or scrubs a puppet's animation by
 * their times. The lookups return -1 or an empty result for what isn't there, and the routines use
 * them to choose their range. A loop or a scrubbed timeline works by a subscription to posed that
 * sets the track's time, and it lasts as long as that subscription is kept. The waiting routines
 * hold the entry they began with and compare it with the current one to notice a replaced
 * animation.
 */
#include "presentation/SkeletalAnimationExtensions.h"

#include <algorithm>
#include <cctype>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "runtime/FiberAnimation.h"
#include "runtime/Random.h"

namespace {

// The span points into the skeleton's data and must not outlive it. Missing data or an unknown
// name gives an empty span.
std::span<const SkeletonData::EventKey> EventsOf(const SkeletalAnimation& skeleton, const std::string& name) {
    const auto* animation = skeleton.Data() ? skeleton.Data()->FindAnimation(name) : nullptr;
    return animation ? std::span(animation->events) : std::span<const SkeletonData::EventKey>();
}

std::string ToLower(std::string text) {
    // std::tolower needs a value in the range of unsigned char; a negative char would be undefined
    // behaviour.
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

// The remainder of a division, which is never negative.
double Repeat(double value, double length) { return value - std::floor(value / length) * length; }

// Tells a real time from the -1 of a missing event without comparing floats for equality.
bool IsThere(float eventTime) { return eventTime >= -0.5f; }

// Whether this animation is still playing on the puppet. It isn't when it was replaced, is over, or the puppet was
// destroyed.
bool IsPlaying(const Handle<SkeletalAnimation>& skeleton, const std::shared_ptr<TrackEntry>& entry) {
    // The handle is tested first, since the puppet may be gone. A loop has no end, so its time
    // isn't checked.
    return skeleton && skeleton->Current() == entry && (entry->loop || entry->Time() < entry->endTime);
}

}  // namespace

// If several events share the name, the last in the list counts: 0.25 and 1.5 give 1.5.
float SkeletalAnimationExtensions::GetEventTime(const SkeletalAnimation& skeleton, const std::string& animation,
                                                const std::string& event) {
    const auto times = GetEventTimings(skeleton, animation, event);
    return times.empty() ? -1 : times.back();
}

std::vector<float> SkeletalAnimationExtensions::GetEventTimings(const SkeletalAnimation& skeleton,
                                                                const std::string& animation,
                                                                const std::string& event) {
    std::vector<float> times;
    for (const auto& key : EventsOf(skeleton, animation)) {
        if (key.name == event) times.push_back(key.time);
    }
    return times;
}

std::string SkeletalAnimationExtensions::GetRandomStartOfLoopEventName(const SkeletalAnimation& skeleton,
                                                                       const std::string& animation) {
    std::vector<std::string> names;
    for (const auto& key : EventsOf(skeleton, animation)) {
        if (ToLower(key.name).ends_with("start")) names.push_back(key.name);
    }
    Shuffle(names);
    return names.empty() ? "" : names.front();
}

std::string SkeletalAnimationExtensions::GetEndOfLoopEventName(const SkeletalAnimation& skeleton,
                                                               const std::string& animation,
                                                               const std::string& startOfLoop,
                                                               bool getRandomIfMultiple) {
    if (startOfLoop.empty()) return {};
    std::string stem = ToLower(startOfLoop);
    // Cuts out each "start", so "idle_start" becomes "idle_". A name that is just "start" leaves
    // an empty stem, which fits any event with "end" in it.
    for (std::size_t at = stem.find("start"); at != std::string::npos; at = stem.find("start")) stem.erase(at, 5);
    std::vector<std::string> names;
    for (const auto& key : EventsOf(skeleton, animation)) {
        const std::string name = ToLower(key.name);
        if (name.contains(stem) && name.contains("end")) names.push_back(key.name);
    }
    if (getRandomIfMultiple) Shuffle(names);
    return names.empty() ? "" : names.front();
}

float SkeletalAnimationExtensions::PlayStartingFromEvent(SkeletalAnimation& skeleton, const std::string& animation,
                                                         const std::string& startEvent) {
    const float time = GetEventTime(skeleton, animation, startEvent);
    if (!IsThere(time)) return 0;
    skeleton.PlayAnimation(0, animation, false, true)->SetTime(time);
    // Poses the puppet at the new time now and not with the next frame.
    skeleton.Advance(0);
    return time;
}

void SkeletalAnimationExtensions::TrySetSlotColor(SkeletalAnimation& skeleton, const std::string& name, Color color) {
    auto* posed = skeleton.GetSkeleton();
    if (auto* slot = posed ? posed->FindSlot(name) : nullptr) slot->color = color;
}
void SkeletalAnimationExtensions::TryShowSlot(SkeletalAnimation& skeleton, const std::string& slot, bool show) {
    TrySetSlotColor(skeleton, slot, show ? Color::white : Color::clear);
}

// Keeps the entry's time in [start, end) until the returned subscription is dropped. With 0.5 to
// 1, a time of 1.1 becomes 0.5 + 0.1 = 0.6, so the overshoot isn't lost. An empty range gives no
// subscription, which also keeps Repeat from dividing by 0.
Subscription SkeletalAnimationExtensions::HoldLoop(SkeletalAnimation& skeleton, std::shared_ptr<TrackEntry> entry,
                                                   float start, float end) {
    if (end <= start) return {};
    return skeleton.posed.Subscribe([=] {
        const double time = entry->Time();
        if (time < start || time >= end) entry->SetTime(start + Repeat(time - start, end - start));
    });
}

// ---- Routines

Routine SkeletalAnimationExtensions::PlayUntilEvent(Handle<SkeletalAnimation> skeleton, std::string animation,
                                                    std::string event) {
    if (!skeleton->HasAnimation(animation)) co_return;
    skeleton->PlayAnimation(0, animation, false, true);
    co_yield WaitForEvent(skeleton, event);
}

Routine SkeletalAnimationExtensions::WaitForEvent(Handle<SkeletalAnimation> skeleton, std::string event) {
    const auto entry = skeleton->Current();
    if (!entry) co_return;
    const auto& events = entry->animation.events;
    const bool canCome = std::ranges::find(events, event, &SkeletonData::EventKey::name) != events.end();
    if (!canCome) Log::Warning("the animation '{}' has no event '{}' to wait for", entry->animation.name, event);
    // A loop without the event would be waited for forever. An unlooped animation still ends, so
    // there the wait lasts until then.
    if (!canCome && entry->loop) co_return;
    bool hasCome = false;
    // The callback refers to hasCome in the routine's frame; the subscription is declared later
    // and so destroyed first.
    const Subscription subscription =
        entry->event.Subscribe([&](const SkeletonEvent& told) { hasCome |= told.key.name == event; });
    while (!hasCome && IsPlaying(skeleton, entry)) co_yield NextFrame{};
}

// Watches the track's time rather than the event itself, so it also ends at once when that time is
// already past; duration is then told a negative number.
Routine SkeletalAnimationExtensions::WaitUntilEvent(Handle<SkeletalAnimation> skeleton, std::string animation,
                                                    std::string event, std::function<void(float)> duration) {
    const float time = GetEventTime(*skeleton, animation, event);
    const auto entry = skeleton->Current();
    if (!IsThere(time) || !entry) co_return;
    duration(static_cast<float>(time - entry->Time()));
    while (entry->Time() < time && IsPlaying(skeleton, entry)) co_yield NextFrame{};
}

Routine SkeletalAnimationExtensions::PlayTimeline(Handle<SkeletalAnimation> skeleton, std::string animation,
                                                  float startTime, float endTime, float duration, int repeatCount,
                                                  Curve curve) {
    if (!skeleton->HasAnimation(animation)) co_return;
    // Played as a loop, so that the entry doesn't run out while the subscription sets its time.
    const auto entry = skeleton->PlayAnimation(0, animation, true, true);
    float time = startTime;
    const Subscription subscription = skeleton->posed.Subscribe([&] { entry->SetTime(time); });
    co_yield FiberAnimation::Animate(duration, curve, [&](float t) {
        // With repeatCount 2, t = 0.75 becomes 1.5 and then 0.5, the middle of the second round.
        // At t = 1 it wraps to 0, so the last time set is startTime.
        if (repeatCount > 1) t = static_cast<float>(Repeat(repeatCount * t, 1));
        time = startTime + t * (endTime - startTime);
    });
}

Routine SkeletalAnimationExtensions::PlayTimeline(Handle<SkeletalAnimation> skeleton, std::string animation,
                                                  std::string startEvent, std::string endEvent, float duration,
                                                  int repeatCount, Curve curve) {
    const float start = GetEventTime(*skeleton, animation, startEvent),
                end = GetEventTime(*skeleton, animation, endEvent);
    if (IsThere(start) && IsThere(end))
        co_yield PlayTimeline(skeleton, animation, start, end, duration, repeatCount, curve);
}

Routine SkeletalAnimationExtensions::PlayLoopBetweenEvents(Handle<SkeletalAnimation> skeleton, std::string animation,
                                                           std::string startEvent, std::string endEvent,
                                                           float duration) {
    const float start = GetEventTime(*skeleton, animation, startEvent);
    // An unknown end and one equal to the start both give -1, which the check below turns away
    // with end <= start.
    const float end = startEvent == endEvent ? -1 : GetEventTime(*skeleton, animation, endEvent);
    if (!IsThere(start) || end <= start) co_return;
    const auto entry = skeleton->PlayAnimation(0, animation, true, true);
    entry->SetTime(start);
    skeleton->Advance(0);
    const Subscription loop = HoldLoop(*skeleton, entry, start, end);
    // A duration of 0 or less holds the loop until the fiber is terminated; the subscription goes
    // with the routine's frame.
    for (float rest = duration; duration <= 0 || rest > 0; rest -= Time::Delta()) co_yield NextFrame{};
}
