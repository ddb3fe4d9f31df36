#include "runtime/Fiber.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberRunner.h"

namespace {

std::string diary;
void Write(std::string text) { diary += text + " "; }
std::string Diary() { return std::exchange(diary, {}); }

Routine Nested(int level, int depth) {
    std::string local = "a local text that is long enough to live on the heap " + std::to_string(level);
    const std::string name = std::to_string(level);
    co_yield OnExit{[name, &local] { Write(name + "exit" + (local.ends_with(name) ? "" : "?")); }};
    co_yield OnTerminate{[name] { Write(name + "terminate"); }};
    if (level < depth) {
        co_yield OnEnter{[name] { Write(name + "enter"); }};
        co_yield Nested(level + 1, depth);
    }
    for (;;) co_yield NextFrame{};
}

Routine Ends(std::string name) {
    Write(name);
    co_return;
}

Routine TakesFrames(std::string name, int frames) {
    for (int i = 0; i < frames; ++i) {
        Write(name + std::to_string(i));
        co_yield NextFrame{};
    }
    Write(name + "end");
}

Routine Calls(Routine first, Routine second) {
    co_yield std::move(first);
    Write("between");
    co_yield std::move(second);
    Write("done");
}

Routine EndsItself(Fiber* fiber) {
    std::string local(100, 'x');
    co_yield OnExit{[] { Write("exit"); }};
    fiber->Terminate();
    Write(local.size() == 100 ? "alive" : "dead");
    co_yield NextFrame{};
    Write("never");
}

Routine Restarts(Fiber* fiber) {
    fiber->Start(TakesFrames("new", 2));
    Write("old");
    co_yield OnExit{[] { Write("never"); }};
}

Routine Breaks() {
    co_yield NextFrame{};
    Fail("broken");
}

Routine Leaves(std::shared_ptr<IFiberRunnable> runnable) {
    co_yield OnLeave{[] { Write("leave"); }};
    co_yield runnable;
}
Routine WaitsForEver() {
    co_yield OnExit{[] { Write("exit"); }};
    for (;;) co_yield NextFrame{};
}

struct Walker : Component {
    static void Describe(auto& type) { type.template Extends<Component>(); }
    Routine Walk() {
        co_yield OnExit{[] { Write("exit"); }};
        for (;;) co_yield NextFrame{};
    }
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};

struct FiberTest : testing::Test {
    FiberTest() { diary.clear(); }
    Scene scene;
};

struct Runnable : IFiberRunnable {
    Routine Run() override {
        Write("made");
        return TakesFrames("run", 1);
    }
    void OnExit() override { Write("onexit"); }
};

}  // namespace

TEST_F(FiberTest, TerminationCallsTheHandlersFromTheInnermostRoutineOutwards) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(Nested(1, 3));
    EXPECT_TRUE(fiber.Step());
    EXPECT_EQ(fiber.Count(), 3);
    fiber.Terminate();
    EXPECT_EQ(Diary(), "3exit 3terminate 2enter 2exit 2terminate 1enter 1exit 1terminate ");
    EXPECT_FALSE(fiber.Step());
}

TEST_F(FiberTest, CallsRoutinesWithinOneStepAndRunnablesInTheNext) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(Calls(Ends("a"), TakesFrames("b", 1)));
    EXPECT_TRUE(fiber.Step());
    EXPECT_EQ(Diary(), "a between b0 ");
    EXPECT_FALSE(fiber.Step());
    EXPECT_EQ(Diary(), "bend done ");

    fiber.Start(std::make_shared<Runnable>());
    EXPECT_TRUE(fiber.Step());
    EXPECT_EQ(Diary(), "made ");
    EXPECT_TRUE(fiber.Step());
    EXPECT_EQ(Diary(), "run0 ");
    EXPECT_FALSE(fiber.Step());
    EXPECT_EQ(Diary(), "runend onexit ");

    fiber.Start(Leaves(std::make_shared<Runnable>()));
    EXPECT_TRUE(fiber.Step());
    EXPECT_EQ(Diary(), "leave made ");
}

TEST_F(FiberTest, RefusesToWaitWithinOneCall) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(WaitsForEver());
    EXPECT_THROW(fiber.StepUntilTerminated(), Error);
    EXPECT_EQ(Diary(), "exit ");
}

TEST_F(FiberTest, ARoutineMayEndOrRestartItsOwnFiber) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(EndsItself(&fiber));
    EXPECT_FALSE(fiber.Step());
    EXPECT_EQ(Diary(), "exit alive ");

    fiber.Start(Restarts(&fiber));
    EXPECT_TRUE(fiber.Step());
    EXPECT_EQ(Diary(), "old ");
    EXPECT_TRUE(fiber.Step());
    EXPECT_EQ(Diary(), "new0 ");
}

TEST_F(FiberTest, TheSchedulerStepsUpdateFibersThenThePoolAndKeepsGoingAfterAnError) {
    auto fiber = Fiber::Run(TakesFrames("update", 2));
    FiberCtrl::Pool().Run(TakesFrames("pool", 1));
    FiberCtrl::Pool().Run(TakesFrames("now", 1), true);
    EXPECT_EQ(Diary(), "update0 now0 ");
    fiber.reset();  // runs on
    scene.Frame();
    EXPECT_EQ(Diary(), "update1 pool0 nowend ");

    auto broken = Fiber::Run(Breaks());
    Log::Capture log;
    scene.Frame();
    EXPECT_EQ(Diary(), "updateend ");  // the rest of this frame is skipped
    EXPECT_NE(log.Text().find("broken"), std::string::npos);
    EXPECT_NE(log.Text().find("started at FiberTest.cpp:"), std::string::npos);
    scene.Frame();
    EXPECT_EQ(Diary(), "poolend ");
    EXPECT_TRUE(broken->IsTerminated());
}

TEST_F(FiberTest, WaitsForScaledTime) {
    auto fiber = Fiber::Run(Calls(Ends("start"), Ends("next")));
    Diary();
    struct Waits {
        static Routine Go() {
            co_yield Wait{0.05f};
            Write("waited");
        }
    };
    Time::NextFrame(1.0f / 60);
    fiber->Start(Waits::Go());
    for (int frames = 1;; ++frames) {
        scene.Frame();
        if (diary.empty()) continue;
        EXPECT_EQ(frames, 3);
        break;
    }
}

TEST_F(FiberTest, APooledFiberIsNotHandedOutWhileTheSchedulerStillListsIt) {
    FiberPool& pool = FiberCtrl::Pool();
    auto fiber = pool.AllocateFiber(TakesFrames("a", 5));
    const Fiber* first = fiber.get();
    pool.ReleaseFiber(fiber);
    EXPECT_EQ(fiber, nullptr);
    EXPECT_NE(pool.AllocateFiber().get(), first);
    scene.Frame();
    EXPECT_EQ(pool.AllocateFiber().get(), first);
}

TEST_F(FiberTest, TerminateAllLeavesThePoolAndWhatHandlersStart) {
    struct Part {
        static Routine StartsAnother() {
            co_yield OnExit{[] { Fiber::Run(TakesFrames("late", 5)); }};
            for (;;) co_yield NextFrame{};
        }
    };
    Fiber::Run(Part::StartsAnother());
    FiberCtrl::Pool().Run(TakesFrames("pool", 5));
    FiberCtrl::TerminateAll();
    scene.Frame();
    EXPECT_EQ(Diary(), "late0 late1 pool0 ");
}

TEST_F(FiberTest, AComponentForgetsItsFiberWhenItIsDestroyed) {
    SceneObject& object = SceneObject::Create("object");
    auto& walker = object.Add<Walker>();
    walker.fiber->Start(walker.Walk());
    const auto kept = walker.weak_from_this();
    object.Destroy();
    scene.Frame();
    EXPECT_TRUE(kept.expired());
    EXPECT_EQ(Diary(), "");
}

TEST_F(FiberTest, ARunnerStepsTestsAndEndsItsFibers) {
    FiberRunner runner(FiberBucket::Manual);
    EXPECT_TRUE(runner.IsDone());
    runner.Run(TakesFrames("a", 1));
    runner.Run(Nested(1, 1), true);
    EXPECT_EQ(Diary(), "");
    runner.Step();
    runner.Step();
    EXPECT_EQ(Diary(), "a0 aend ");
    EXPECT_FALSE(runner.IsDone());
    runner.Terminate();
    EXPECT_TRUE(runner.IsDone());
    EXPECT_EQ(Diary(), "1exit 1terminate ");
}

TEST(FiberCtrl, FreesWhoOwnsTheFiberOfARoutineThatStillRuns) {
    struct Owner : std::enable_shared_from_this<Owner> {
        std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
        Routine Work() {
            for (;;) co_yield NextFrame{};
        }
    };
    std::weak_ptr<Owner> kept;
    {
        Scene scene;
        const auto owner = std::make_shared<Owner>();
        owner->fiber->Start(owner->Work());
        kept = owner;
    }
    EXPECT_TRUE(kept.expired());
}
