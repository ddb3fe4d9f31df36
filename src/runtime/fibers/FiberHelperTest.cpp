#include "runtime/FiberHelper.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "engine/app/Time.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberAnimation.h"
#include "runtime/RunOnThread.h"

namespace {

Routine EndsAtOnce() { co_return; }

// Runs the routine with frames of this length, and returns in which step it ends.
int StepsToEnd(Routine routine, float frame = 1.0f / 60) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(std::move(routine));
    for (int step = 1; step < 1000; ++step) {
        Time::NextFrame(frame);
        if (!fiber.Step()) return step;
    }
    return -1;
}

Routine Fails() {
    return RunOnThread([] { Fail("on a worker"); });
}

}  // namespace

TEST(FiberHelper, TakesAsManyStepsAsItShould) {
    const auto both = [] { return std::vector<Routine>{EndsAtOnce(), FiberHelper::WaitForFrames(2)}; };
    EXPECT_EQ(StepsToEnd(FiberHelper::RunParallel(both())), 4);
    EXPECT_EQ(StepsToEnd(FiberHelper::RunSerial(both())), 3);
    EXPECT_EQ(StepsToEnd(FiberHelper::RunParallel({})), 2);
    EXPECT_EQ(StepsToEnd(FiberHelper::RunSerial({})), 1);
    EXPECT_EQ(StepsToEnd(FiberHelper::Wait(0)), 1);
    EXPECT_EQ(StepsToEnd(FiberHelper::Wait(0.1f)), 7 + 1);
    EXPECT_EQ(StepsToEnd(FiberHelper::Wait(0.5f)), 30 + 1);
    EXPECT_EQ(StepsToEnd(FiberHelper::Wait(1)), 61 + 1);
}

TEST(FiberHelper, LeavingACombinationEndsItsParts) {
    struct Part {
        static Routine Run(std::shared_ptr<int> ended) {
            co_yield OnExit{[ended] { ++*ended; }};
            for (;;) co_yield NextFrame{};
        }
    };
    const auto ended = std::make_shared<int>(0);
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(FiberHelper::RunParallel({Part::Run(ended), Part::Run(ended)}));
    fiber.Step();
    fiber.Terminate();
    EXPECT_EQ(*ended, 2);
    int steps = 0;
    EXPECT_EQ(StepsToEnd(FiberHelper::RunWhile(Part::Run(ended), [&] { return ++steps < 3; })), 3);
    EXPECT_EQ(*ended, 3);
}

TEST(FiberAnimation, GivesTheStartAndTheEnd) {
    std::vector<float> values;
    EXPECT_EQ(StepsToEnd(FiberAnimation::Animate(0.25f, [&](float value) { values.push_back(value); }), 0.1f), 4);
    ASSERT_EQ(values.size(), 4u);
    EXPECT_FLOAT_EQ(values[1], 0.4f);
    EXPECT_FLOAT_EQ(values[3], 1);
}

TEST(FiberAnimation, RunsOnWithoutAnObjectThatIsReplaced) {
    Scene scene;
    const Handle<SceneObject> object(&SceneObject::Create("object"));
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(FiberAnimation::ScaleTransform(object, vec3(0), vec3(1), {}, 1));
    fiber.Step();
    object->Destroy();
    Time::NextFrame(0.5f);
    EXPECT_TRUE(fiber.Step());
}

TEST(FiberAnimation, AShakeEndsWhereItBegan) {
    Scene scene;
    SceneObject& object = SceneObject::Create("object");
    object.SetLocalPosition({5, 6, 7});
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(FiberAnimation::ShakeDecreasingLocalPosition(&object, 1, 10, 20, 0.5f));
    fiber.Step();
    EXPECT_NE(object.LocalPosition(), vec3(5, 6, 7));
    fiber.Terminate();
    EXPECT_EQ(object.LocalPosition(), vec3(5, 6, 7));
}

TEST(RunOnThread, RaisesTheErrorsOfTheActionWhereItIsAwaited) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(Fails());
    EXPECT_THROW(fiber.StepUntilTerminated(), Error);
    JoinThreads();
}
