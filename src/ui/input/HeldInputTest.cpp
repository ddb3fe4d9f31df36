#include "ui/HeldInput.h"

#include <gtest/gtest.h>

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberCtrl.h"
#include "ui/UICamera.h"

namespace {

struct HeldInputTest : testing::Test {
    void Frames(int count) {
        for (; count > 0; --count) {
            Input::NextFrame();
            Time::NextFrame(1 / 60.0f);
            scene.Frame();
        }
    }
    void Tap() {
        Input::Press(0);
        Frames(2);
        Input::Release(0);
        Frames(1);
    }
    static Routine Travel() {
        const HeldInput held;
        co_yield Wait{7};
    }
    Scene scene;
};

}  // namespace

TEST_F(HeldInputTest, ATapMakesTheRestQuick) {
    const auto journey = Fiber::Run(Travel());
    Tap();  // the second one of a double click
    Frames(60);
    EXPECT_EQ(Time::Scale(), 1);
    {
        const HeldInput presentsFly;
        Tap();
    }
    EXPECT_TRUE(UICamera::InputDisabled());
    Frames(90);
    EXPECT_TRUE(journey->IsTerminated()) << "six seconds were left";
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_FALSE(UICamera::InputDisabled());
}

TEST_F(HeldInputTest, EndsWithWhatHoldsIt) {
    const auto journey = Fiber::Run(Travel());
    Frames(60);
    Tap();
    EXPECT_EQ(Time::Scale(), 4);
    journey->Terminate();
    EXPECT_FALSE(UICamera::InputDisabled());
    Frames(30);
    Tap();
    EXPECT_EQ(Time::Scale(), 1);
}
