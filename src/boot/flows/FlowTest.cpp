/*
 * Tests the flow queue, the flow stack, the full-screen manager and the hook lists by the order in
 * which they call their parts. Test flows, owners, transitions and hooks write words into one
 * shared diary, and each expectation compares the words written since the last reading. Time
 * passes by calling Frames, which steps the fibers through the scene, so the numbers of frames
 * decide which routine ends first.
 */
#include <gtest/gtest.h>

#include "boot/Flow.h"
#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "boot/HookList.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberCtrl.h"

namespace {

std::string diary;
void Write(std::string text) { diary += text + " "; }
// Reading empties the diary, so every expectation starts from nothing.
std::string Diary() { return std::exchange(diary, {}); }

// With 0 frames the text is written in the very step that starts the routine, otherwise after that
// many frames.
Routine WaitAndWrite(int frames, std::string text) {
    for (int i = 0; i < frames; ++i) co_yield NextFrame{};
    Write(text);
}

std::string NameOf(const std::shared_ptr<IFlow>& flow);

struct TestFlow : INotifiedFlow {
    TestFlow(std::string name, int frames) : name(std::move(name)), frames(frames) {}
    Routine Run() override { return WaitAndWrite(frames, name + ".end"); }
    void OnExit() override { Write(name + ".exit"); }
    void Enter(std::shared_ptr<IFlow> previous) override { Write(name + ".enter(" + NameOf(previous) + ")"); }
    void Leave(std::shared_ptr<IFlow> next) override { Write(name + ".leave(" + NameOf(next) + ")"); }
    std::string name;
    int frames;
};

// A flow that isn't null must be a TestFlow, as the result of the cast isn't checked.
std::string NameOf(const std::shared_ptr<IFlow>& flow) {
    return flow ? std::dynamic_pointer_cast<TestFlow>(flow)->name : "none";
}

struct QueuedFlow : Flow {
    QueuedFlow(std::string name, int frames) : name(std::move(name)), frames(frames) {}
    Routine Logic() override { return WaitAndWrite(frames, name); }
    std::string name;
    int frames;
};

struct Owner : IFullScreenOwner {
    explicit Owner(std::string name) : name(std::move(name)) {}
    Routine ScreenAcquired() override { return WaitAndWrite(1, name + ".acquired"); }
    void ScreenLost() override { Write(name + ".lost"); }
    void ScreenReady() override { Write(name + ".ready"); }
    std::string name;
};

struct Transition : IFullScreenTransition {
    Routine TransitionOut() override { return WaitAndWrite(1, "out"); }
    Routine TransitionIn() override { return WaitAndWrite(1, "in"); }
    void FullyOut() override { Write("clear"); }
};

struct FlowTest : testing::Test {
    FlowTest() { diary.clear(); }
    // The queue outlives the test, so flows left in it would run on in the next one.
    ~FlowTest() override { Flow::TerminateAndClearQueue(); }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame();
    }
    Scene scene;
};

}  // namespace

TEST_F(FlowTest, TheQueueRunsOneFlowAfterAnother) {
    Flow::Start(std::make_shared<QueuedFlow>("first", 1));
    // The first flow is still in the list, so Start ignores this one, while Enqueue below lines up
    // behind it.
    Flow::Start(std::make_shared<QueuedFlow>("dropped", 0));
    Flow::Enqueue(std::make_shared<QueuedFlow>("second", 0));
    EXPECT_EQ(Diary(), "");
    Frames(1);
    // One frame is enough for both: the first ends after its single wait, and the second needs
    // none and runs in the same step.
    EXPECT_EQ(Diary(), "first second ");
    EXPECT_FALSE(Flow::Current());

    Flow::Enqueue(std::make_shared<QueuedFlow>("again", 1));
    Frames(1);
    // The flow has begun but not written yet. Stopping leaves it at the front, so the Enqueue
    // below starts it over: it ends after one more frame and the next one follows at once.
    Flow::TerminateQueue();
    Flow::Enqueue(std::make_shared<QueuedFlow>("next", 0));
    Frames(2);
    EXPECT_EQ(Diary(), "again next ");
}

TEST_F(FlowTest, TheStackTellsFlowsWhenTheyAreOnTop) {
    auto stack = std::make_shared<FlowStack>();
    Subscription changes =
        stack->changed.Subscribe([](auto flow, auto old) { Write("[" + NameOf(flow) + "<" + NameOf(old) + "]"); });
    stack->Push(std::make_shared<TestFlow>("map", 4));
    EXPECT_EQ(Diary(), "[map<none] map.enter(none) ");
    stack->Push(std::make_shared<TestFlow>("level", 1));
    EXPECT_EQ(Diary(), "map.leave(level) [level<map] level.enter(map) ");
    // Both flows are of this type, and the lower one is found.
    EXPECT_EQ(stack->Find<TestFlow>()->name, "map");
    Frames(2);
    // Leaving the top and entering it again surround the changed event, here seen in brackets.
    EXPECT_EQ(Diary(), "level.end level.exit level.leave(map) [map<level] map.enter(level) ");

    stack->Push(std::make_shared<TestFlow>("gate", 99));
    // Throws away what the push wrote, so that the next reading shows the end of the covered flow
    // alone.
    Diary();
    Frames(4);
    EXPECT_EQ(Diary(), "map.end map.exit ");  // covered: it goes without a word
    stack->TerminateAll();
    // The leave is told before the fibers are stopped, and stopping them brings the exit. No
    // bracket appears, as changed isn't raised.
    EXPECT_EQ(Diary(), "gate.leave(none) gate.exit ");
    EXPECT_TRUE(stack->FibersAreDone());
}

TEST_F(FlowTest, TheScreenChangesOwnersWhileItIsDark) {
    auto manager = std::make_shared<FullScreenManager>(std::make_shared<Transition>());
    manager->preChange.Register([](auto) { return WaitAndWrite(0, "pre"); });
    manager->midChange.Register([](auto) { return WaitAndWrite(0, "mid"); });
    manager->postChange.Register(
        [](std::shared_ptr<ChangeInfo> info) { return WaitAndWrite(0, info->previousOwner ? "post" : "post(first)"); });
    FiberCtrl::Pool().Run(manager->Push(std::make_shared<Owner>("map")));
    // Out, acquired and in take a frame each, so six are more than enough.
    Frames(6);
    EXPECT_EQ(Diary(), "pre out clear mid map.acquired in post(first) map.ready ");
    // The same owner loses the screen and gets it back, with the manager waiting a frame in
    // between.
    FiberCtrl::Pool().Run(manager->ChangeToSameScreen());
    Frames(6);
    EXPECT_EQ(Diary(), "pre out map.lost clear mid map.acquired in post map.ready ");
    manager->PushInstantly(std::make_shared<Owner>("level"));
    manager->PopInstantly();
    // The instant calls run no hooks and no fades, but still report the dark moment. The acquiring
    // routine is stepped to its end within the call, so no Frames are needed.
    EXPECT_EQ(Diary(), "map.lost clear level.acquired level.ready level.lost clear map.acquired map.ready ");
}

TEST_F(FlowTest, HooksWaitForEachOtherAndMayEndTheRun) {
    BreakableHookList<int> hooks;
    hooks.Register([](int value, auto) { return WaitAndWrite(3, std::to_string(value)); });
    const auto removed = hooks.Register([](int, auto) { return WaitAndWrite(0, "removed"); });
    hooks.Register([](int, EnumeratorResult<bool> breakOut) {
        // A hook that has nothing to wait for may return an empty Routine. Its result stops the
        // run before the next hook, so that one writes nothing.
        breakOut.value = true;
        return Routine();
    });
    hooks.Register([](int, auto) { return WaitAndWrite(0, "never"); });
    hooks.Unregister(removed);
    EnumeratorResult<bool> broken;
    auto fiber = Fiber::Run(hooks.InvokeAll(5, broken));
    // The first hook waits three frames and the others don't begin before it is done; the breaking
    // hook follows in the same frame.
    Frames(3);
    EXPECT_EQ(Diary(), "5 ");
    EXPECT_TRUE(broken.value);
    Frames(1);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(Diary(), "");
}
