#include <gtest/gtest.h>

#include "engine/app/Screen.h"
#include "engine/scene/Scene.h"
#include "ui/UIQuads.h"
#include "ui/unused/UIMath.h"

using namespace UIMath;

TEST(UIMath, WrapsIndicesAndAngles) {
    EXPECT_EQ(RepeatIndex(-1, 5), 4);
    EXPECT_EQ(RepeatIndex(7, 5), 2);
    EXPECT_EQ(RepeatIndex(7, 0), 0);
    EXPECT_EQ(ClampIndex(9, 5), 4);
    EXPECT_EQ(ClampIndex(-3, 5), 0);
    EXPECT_EQ(WrapAngle(190), -170);
    EXPECT_EQ(WrapAngle(-725), -5);
    EXPECT_EQ(RotateTowards(170, -170, 5), 175);
    EXPECT_EQ(IntToColor(ColorToInt({1, 0.2f, 0, 0.6f})), (Color{1, 0.2f, 0, 0.6f}));
}

TEST(UIMath, SpringsDoNotDependOnTheFrameRate) {
    EXPECT_EQ(SpringLerp(10, 0.0004f), 0);
    EXPECT_FLOAT_EQ(SpringLerp(10, 5), SpringLerp(10, 1));
    const float once = SpringLerp(0.0f, 1.0f, 10, 0.1f),
                twice = SpringLerp(SpringLerp(0.0f, 1.0f, 10, 0.05f), 1.0f, 10, 0.05f);
    EXPECT_NEAR(once, twice, 1e-5f);
    vec2 velocity(100, 0);
    EXPECT_NEAR(SpringDampen(velocity, 9, 0.001f).x, 6, 1e-4f);
    EXPECT_NEAR(velocity.x, 99.1f, 1e-4f);
}

TEST(UIMath, PlacesGridsAndFitsSizes) {
    EXPECT_EQ(GetPositionsForGridLayout({10, 10}, 2, 2), (std::vector<vec2>{{-5, 5}, {5, 5}, {-5, -5}, {5, -5}}));
    const auto pages = GetPagedGridRects(2, 2, {100, 100}, 5);
    EXPECT_EQ(pages[4], (Rect{50, 0, 50, 50}));
    EXPECT_EQ(ConstrainRect({-10, 5, 20, 20}, {0, 0, 100, 100}), vec2(10, 0));
    EXPECT_EQ(ConstrainRect({10, 0, 200, 20}, {0, 0, 100, 100}), vec2(-10, 0));
    EXPECT_EQ(ConstrainRect({-150, 0, 200, 20}, {0, 0, 100, 100}), vec2(50, 0));
    EXPECT_EQ(CorrectSizeToAspect({200, 100}, 1, AspectCorrection::Fit), vec2(100));
    EXPECT_EQ(CorrectSizeToAspect({200, 100}, 1, AspectCorrection::Fill), vec2(200));
    EXPECT_EQ(FindScaleFactorToFit({10, 20}, {100, 100}, AspectCorrection::Fit), 5);
    Screen::SetSize(500, 1000);
    EXPECT_EQ(AdjustSizeForScreenAspect({100, 100}), vec2(100, 200));
    EXPECT_EQ(AdjustSizeForScreenAspect({100, 300}), vec2(150, 300));
}

TEST(UIMath, FindsTheBoxAroundAllWidgets) {
    Scene scene;
    SceneObject& root = SceneObject::Create("root");
    root.SetLocalPosition({100, 0, 0});
    EXPECT_EQ(CalculateAbsoluteWidgetBounds(root).center, vec3(100, 0, 0));
    for (const float x : {-50.0f, 50.0f}) {
        SceneObject& object = SceneObject::Create("quad", &root);
        object.Add<UIElement>().SetSize({20, 10});
        object.Add<UITextureQuad>();
        object.SetLocalPosition({x, 0, 0});
    }
    EXPECT_EQ(CalculateAbsoluteWidgetBounds(root).size, vec3(120, 10, 0));
    EXPECT_EQ(CalculateRelativeWidgetBounds(root, root).center, vec3(0));
}
