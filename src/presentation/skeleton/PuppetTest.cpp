/*
 * Plays a small hand-made skeleton in a scene and checks the event routines and the components
 * that react to its animations. The fixture builds two animations with known event times; the
 * tests start fibers or add components, advance the scene with Run and compare the time of the
 * pose shown or the state of the fibers. Component fields are written through the type
 * description. Many expectations hinge on a single frame, so the frame counts and the order of the
 * calls matter.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/scene/Scene.h"
#include "presentation/SkeletalAnimationExtensions.h"
#include "presentation/SkeletalComponents.h"
#include "runtime/Fiber.h"

using namespace SkeletalAnimationExtensions;

namespace {

// Everything happens in frames of 1/16 s, which floats can count exactly.
constexpr float frame = 0.0625f;

struct PuppetTest : testing::Test {
    PuppetTest() {
        data = std::make_shared<SkeletonData>();
        data->bones = {{.name = "root"}};
        data->slots = {{.name = "glass"}, {.name = "body"}};
        // The tests rely on "A" coming twice, at 0.25 and 1.5, and on two end events that differ
        // in case.
        AddAnimation("play", 2,
                     {{"A", 0.25f}, {"idle_start", 0.5f}, {"idle_end", 1}, {"IDLE_END2", 1.25f}, {"A", 1.5f}});
        AddAnimation("hello", 1, {{"now", 0}});
        puppet = &Make();
    }
    void AddAnimation(std::string name, float duration, const std::vector<std::pair<std::string, float>>& events) {
        auto& animation =
            data->animations.emplace_back(SkeletonData::Animation{.name = std::move(name), .duration = duration});
        for (const auto& [event, time] : events) {
            auto& key = animation.events.emplace_back();
            key.name = event;
            key.time = time;
        }
    }
    SkeletalAnimation& Make() {
        auto& made = SceneObject::Create("Puppet").Add<SkeletalAnimation>();
        Set(made, "skeleton", std::shared_ptr<SkeletonData>(data));
        return made;
    }
    // Writes a field found by its described name. Value must be exactly the field's type, which is
    // why callers pass 15.0f or std::string("play") and not 15 or a literal.
    template <class Value>
    static void Set(Component& component, std::string_view name, Value value) {
        void* self = dynamic_cast<void*>(&component);
        const Member* member = component.Type().FindMember(&TypeInfo::fields, name, self);
        // A failed ASSERT leaves just this function, before the cast below could write to a field
        // of another type.
        ASSERT_EQ(member->type, &ValueTypeOf<Value>()) << name;
        *static_cast<Value*>(member->In(self)) = std::move(value);
    }
    void Run(float seconds) {
        // Rounds up to whole frames: 0.1875 gives 3 frames, 0.2 gives 4.
        for (float time = 0; time < seconds; time += frame) scene.Frame(frame);
    }
    float Shown() const { return puppet->Current()->PoseTime(); }

    Scene scene;
    std::shared_ptr<SkeletonData> data;
    Handle<SkeletalAnimation> puppet;
};

}  // namespace

TEST_F(PuppetTest, FindsEventsByName) {
    EXPECT_EQ(GetEventTime(*puppet, "play", "A"), 1.5f);
    EXPECT_EQ(GetEventTimings(*puppet, "play", "A"), (std::vector<float>{0.25f, 1.5f}));
    EXPECT_EQ(GetEventTime(*puppet, "play", "a"), -1);
    EXPECT_EQ(GetRandomStartOfLoopEventName(*puppet, "play"), "idle_start");
    // Without "start" the name becomes "idle_", which fits both "idle_end" and "IDLE_END2"; the
    // first one wins.
    EXPECT_EQ(GetEndOfLoopEventName(*puppet, "play", "Idle_Start"), "idle_end");
    EXPECT_EQ(GetEndOfLoopEventName(*puppet, "play", ""), "");
    EXPECT_EQ(PlayStartingFromEvent(*puppet, "play", "A"), 1.5f);
    EXPECT_EQ(Shown(), 1.5f);
    EXPECT_EQ(PlayStartingFromEvent(*puppet, "hello", "A"), 0);
    EXPECT_EQ(puppet->AnimationName(), "play");
}

TEST_F(PuppetTest, HoldsALoopBetweenEvents) {
    const auto fiber = Fiber::Run(PlayLoopBetweenEvents(puppet, "play", "idle_start", "idle_end", 2));
    Run(0.5f);
    EXPECT_EQ(Shown(), 0.5f);
    for (int i = 0; i < 16; ++i) {
        Run(frame);
        EXPECT_GE(Shown(), 0.5f);
        EXPECT_LT(Shown(), 1);
    }
    EXPECT_FALSE(fiber->IsTerminated());
    // In all 0.5 + 1 + 0.5625 s have passed, one frame more than the 2 s of the loop.
    Run(0.5625f);
    EXPECT_TRUE(fiber->IsTerminated());
    Run(0.75f);
    EXPECT_GT(Shown(), 1);

    const auto endless = Fiber::Run(PlayLoopBetweenEvents(puppet, "play", "idle_start", "idle_end"));
    Run(5);
    // Without a duration the loop goes on until its fiber is terminated, which also drops the
    // listener.
    EXPECT_TRUE(puppet->posed.HasListeners());
    endless->Terminate();
    EXPECT_FALSE(puppet->posed.HasListeners());
    // A loop from an event to itself or to an unknown event ends in its first step, as does one
    // whose end lies before its start.
    for (const char* end : {"idle_start", "A ", "none"})
        EXPECT_TRUE(Fiber::Run(PlayLoopBetweenEvents(puppet, "play", "idle_start", end))->IsTerminated());
    EXPECT_TRUE(Fiber::Run(PlayLoopBetweenEvents(puppet, "play", "idle_end", "idle_start"))->IsTerminated());
}

TEST_F(PuppetTest, ScrubsAPartInItsOwnTime) {
    const auto once = Fiber::Run(PlayTimeline(puppet, "play", 0.5f, 1.5f, 2));
    Run(1);
    EXPECT_NEAR(Shown(), 1, frame);
    Run(1.125f);
    EXPECT_TRUE(once->IsTerminated());
    EXPECT_NEAR(Shown(), 1.5f, 2 * frame);
    const auto twice = Fiber::Run(PlayTimeline(puppet, "play", "idle_start", "idle_end", 1, 2));
    Run(0.75f);
    // 0.75 of two rounds is 1.5 rounds, so the puppet is halfway through the second: 0.5 + 0.5 *
    // 0.5 = 0.75.
    EXPECT_NEAR(Shown(), 0.75f, frame);
    Run(0.3125f);
    // At the end of a repeated timeline the share wraps from 1 to 0, which leads back to the start
    // event.
    EXPECT_NEAR(Shown(), 0.5f, 2 * frame);
    EXPECT_TRUE(Fiber::Run(PlayTimeline(puppet, "play", "idle_start", "none", 1))->IsTerminated());
}

TEST_F(PuppetTest, WaitsForEvents) {
    const auto hello = Fiber::Run(PlayUntilEvent(puppet, "hello", "now"));
    EXPECT_FALSE(hello->IsTerminated());
    Run(2 * frame);
    EXPECT_TRUE(hello->IsTerminated());

    const auto entry = puppet->PlayAnimation(0, "play", false);
    const auto waiting = Fiber::Run(WaitForEvent(puppet, "idle_end"));
    float announced = 0;
    const auto until =
        Fiber::Run(WaitUntilEvent(puppet, "play", "idle_end", [&](float seconds) { announced = seconds; }));
    // The callback is told the seconds left before any frame has run: 1 - 0 = 1.
    EXPECT_EQ(announced, 1);
    Run(1);
    EXPECT_FALSE(waiting->IsTerminated() || until->IsTerminated());
    // The fibers look at the puppet once per frame and notice time 1 only in this 17th frame.
    Run(frame);
    EXPECT_TRUE(waiting->IsTerminated() && until->IsTerminated());

    Log::Capture log;
    EXPECT_TRUE(Fiber::Run(PlayUntilEvent(puppet, "missing", "now"))->IsTerminated());
    EXPECT_EQ(puppet->PlayAnimation(0, "missing", true)->endTime, 0);
    puppet->PlayAnimation(0, "missing", true);
    // PlayUntilEvent leaves before it plays a missing animation, and the two calls of
    // PlayAnimation with the same name log just one error.
    EXPECT_EQ(log.Text(), "error: the puppet '' has no animation 'missing'\n");
}

TEST_F(PuppetTest, NobodyWaitsForAnEventThatCannotComeAnyMore) {
    Log::Capture log;
    const auto never = Fiber::Run(PlayUntilEvent(puppet, "hello", "never"));
    EXPECT_FALSE(never->IsTerminated());
    // An unlooped animation without the event is waited for until it's over; the looped one below
    // is given up at once.
    Run(puppet->Current()->endTime + 2 * frame);
    EXPECT_TRUE(never->IsTerminated());
    puppet->PlayAnimation(0, "play", true);
    EXPECT_TRUE(Fiber::Run(WaitForEvent(puppet, "never"))->IsTerminated());
    EXPECT_EQ(log.Text(),
              "warning: the animation 'hello' has no event 'never' to wait for\n"
              "warning: the animation 'play' has no event 'never' to wait for\n");

    const auto waitForBoth = [&] {
        puppet->PlayAnimation(0, "play", false);
        return std::array{Fiber::Run(WaitForEvent(puppet, "idle_end")),
                          Fiber::Run(WaitUntilEvent(puppet, "play", "idle_end", [](float) {}))};
    };
    const auto replaced = waitForBoth();
    puppet->PlayAnimation(0, "hello", true);
    const auto gone = waitForBoth();
    puppet->Owner().Destroy();
    Run(2 * frame);
    for (const auto& fibers : {replaced, gone}) {
        for (const auto& fiber : fibers) EXPECT_TRUE(fiber->IsTerminated());
    }
}

TEST_F(PuppetTest, PulsesTheSlotsThatItMay) {
    auto& colorizer = puppet->Owner().Add<SkeletalColorizer>();
    Set(colorizer, "color", Color{1, 0, 0, 1});
    auto& pulsator = puppet->Owner().Add<SkeletalColorPulsator>();
    Set(pulsator, "phase", 0.25f);
    pulsator.SetSlotFilter([](const Skeleton::Slot& slot) { return slot.data->name == "glass"; });
    pulsator.SetEnabled(false);
    pulsator.SetEnabled(true);
    // With phase 0.25 the wave is at its peak in the first frame, sin(pi / 2) = 1, so "glass" gets
    // exactly colorB. "body" fails the filter and gets the colorizer's own colour.
    Run(frame);
    auto& slots = puppet->GetSkeleton()->slots;
    EXPECT_EQ(slots[0].color, (Color{1, 1, 1, 0}));
    EXPECT_EQ(slots[1].color, (Color{1, 0, 0, 1}));
    EXPECT_EQ(puppet->GetSkeleton()->color, Color::white);
    pulsator.SetEnabled(false);
    EXPECT_EQ(slots[0].color, Color::white);
    EXPECT_EQ(puppet->GetSkeleton()->color, (Color{1, 0, 0, 1}));
}

TEST_F(PuppetTest, LetsOtherThingsHappenWithAnAnimation) {
    SceneObject& hat = SceneObject::Create("Hat");
    SceneObject& shoe = SceneObject::Create("Shoe");
    hat.SetActive(false);
    auto& sparks = SceneObject::Create("Sparks").Add<ParticleSystem>();
    Set(sparks, "playOnStart", false);
    auto& object = SceneObject::Create("Companions");
    auto& enabler = object.Add<SkeletalPivotEnabler>();
    Set(enabler, "skeletalAnimation", puppet);
    Set(enabler, "pivots",
        std::vector<SkeletalPivotEnabler::Pivot>{
            {.pivot = &hat, .animName = "play", .eventName = "A", .enable = true},
            {.pivot = &shoe, .animName = "play", .eventType = SkeletalPivotEnabler::EventType::AnimEnded}});
    auto& trigger = object.Add<ParticleSystemSkeletonEventTrigger>();
    Set(trigger, "skeletalAnimation", puppet);
    Set(trigger, "particles", std::vector<Handle<ParticleSystem>>{&sparks});
    Set(trigger, "triggerAnimationName", std::string("play"));
    Set(trigger, "triggerEventName", std::string("idle_end"));
    Set(trigger, "disableSelfOnTrigger", true);
    // Lets the enabler subscribe and the trigger look up its event time before "play" begins.
    Run(frame);
    puppet->PlayAnimation(0, "play", false);
    Run(0.1875f);
    EXPECT_FALSE(hat.IsActive());
    Run(frame);
    EXPECT_TRUE(hat.IsActive());
    Run(0.75f);
    EXPECT_TRUE(trigger.IsEnabled());
    // The trigger compares times in its own Update and so notices 1 in the 17th frame, while the
    // hat follows the event itself in the frame in which it occurs.
    Run(frame);
    EXPECT_FALSE(trigger.IsEnabled());
    EXPECT_TRUE(sparks.IsPlaying());
    EXPECT_TRUE(shoe.IsActive());
    // Goes past the 2 s of "play", whose end switches the shoe off.
    Run(1);
    EXPECT_FALSE(shoe.IsActive());
}

TEST_F(PuppetTest, StartsWhereItsTemplateSays) {
    puppet->PlayAnimation(0, "play", true);
    Set(puppet->Owner().Add<SkeletalSetTime>(), "startTime", 0.25f);
    puppet->Owner().Get<SkeletalSetTime>()->SetSkeletonAnimationStartTime();
    EXPECT_EQ(Shown(), 0.5f);
    auto& timeline = puppet->Owner().Add<SkeletalTimelineAnimation>();
    Set(timeline, "skeletalAnimation", puppet);
    Set(timeline, "animationName", std::string("play"));
    Set(timeline, "startFrame", 15.0f);
    Set(timeline, "endFrame", 45.0f);
    // 40 frames are 2.5 s, so they cross the end of the 1 s loop from 0.5 to 1.5 more than once.
    for (int i = 0; i < 40; ++i) {
        Run(frame);
        EXPECT_TRUE(Shown() >= 0.5f && Shown() < 1.5f) << Shown();
    }
}
