#include "engine/input/Input.h"

#include <gtest/gtest.h>

TEST(InputTest, ShowsEvenTheQuickestPress) {
    Input::Press(0);
    Input::Release(0);
    Input::NextFrame();
    EXPECT_TRUE(Input::WentDown(0) && Input::IsHeld(0));
    Input::NextFrame();
    EXPECT_TRUE(Input::WentUp(0) && !Input::IsHeld(0));
    Input::NextFrame();
    EXPECT_FALSE(Input::WentUp(0) || Input::WentDown(0));
}

TEST(InputTest, AClickStaysWhereItWasThoughTheMouseGoesOn) {
    Input::MovePointer({10, 10});
    Input::Press(0);
    Input::Release(0);
    Input::MovePointer({90, 90});
    for (const vec2 place : {vec2(10), vec2(10), vec2(90)}) {
        Input::NextFrame();
        EXPECT_EQ(Input::PointerPosition(), place);
    }
}

TEST(InputTest, FollowsTheNextClickAfterAReleaseWasLost) {
    Input::Press(0);
    Input::NextFrame();
    Input::Press(0);
    Input::Release(0);
    Input::NextFrame();
    EXPECT_TRUE(Input::WentUp(0));
    for (int click = 0; click < 2; ++click) {
        Input::Press(0);
        Input::NextFrame();
        EXPECT_TRUE(Input::WentDown(0));
        Input::Release(0);
        Input::NextFrame();
        EXPECT_TRUE(Input::WentUp(0));
    }
}

TEST(InputTest, FollowsEachFinger) {
    Input::MoveTouch({1, Touch::Phase::Began, {1, 1}});
    Input::MoveTouch({2, Touch::Phase::Began, {5, 5}});
    Input::MoveTouch({1, Touch::Phase::Moved, {2, 2}});
    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Began);
    EXPECT_EQ(Input::Touches()[0].position, vec2(2, 2));
    Input::MoveTouch({1, Touch::Phase::Ended, {3, 3}});
    Input::NextFrame();
    EXPECT_EQ(Input::Touches()[0].phase, Touch::Phase::Ended);
    EXPECT_EQ(Input::Touches()[1].phase, Touch::Phase::Stationary);
    Input::NextFrame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].id, 2);
}
