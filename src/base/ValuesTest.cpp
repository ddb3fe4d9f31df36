#include <gtest/gtest.h>

#include "base/Color.h"
#include "base/Curve.h"
#include "base/Vectors.h"

TEST(Curve, FollowsItsKeysAndWraps) {
    Curve curve;
    const auto& type = ValueTypeOf<Curve>();
    auto& text = static_cast<const CustomType&>(type);
    ASSERT_TRUE(text.Parse(&curve, "0 0; 1 2; 3 0"));
    EXPECT_FLOAT_EQ(curve.Evaluate(0.25f), 0.5f);
    EXPECT_FLOAT_EQ(curve.Evaluate(2), 1);
    EXPECT_FLOAT_EQ(curve.Evaluate(9), 0);
    EXPECT_FLOAT_EQ(Curve::EaseInOut(0, 0, 1, 1).Evaluate(0.25f), 3 * 0.0625f - 2 * 0.015625f);

    ASSERT_TRUE(text.Parse(&curve, "0 0; 1 1; pingpong"));
    EXPECT_FLOAT_EQ(curve.Evaluate(1.25f), 0.75f);
    EXPECT_FLOAT_EQ(curve.Evaluate(-0.25f), 0.25f);
    EXPECT_FALSE(text.Parse(&curve, "0 0; 0 1"));
    EXPECT_FALSE(text.Parse(&curve, "0 zero"));
}

TEST(Color, IsWrittenInHexadecimal) {
    Color color;
    auto& type = static_cast<const CustomType&>(ValueTypeOf<Color>());
    ASSERT_TRUE(type.Parse(&color, "#FF8000"));
    EXPECT_EQ(type.Print(&color), "#FF8000FF");
    for (const char* wrong : {"FF8000", "#FF80", "#FF80GG", "#"}) EXPECT_FALSE(type.Parse(&color, wrong)) << wrong;
}

TEST(Direction, IsAnAngleBelow360Degrees) {
    EXPECT_FLOAT_EQ(DirectionToDegrees({0, -1}), 270);
    EXPECT_FLOAT_EQ(DirectionToDegrees({-1, 0}), 180);
    EXPECT_EQ(DirectionToDegrees({1, -1e-9f}), 0);
}

TEST(Rotation, TurnsAboutZThenXThenY) {
    const vec3 turned = RotationFromEuler({0, 0, 90}) * vec3(1, 0, 0);
    EXPECT_TRUE(AlmostEqual(turned, vec3(0, 1, 0)));
    EXPECT_TRUE(AlmostEqual(RotationFromEuler({90, 0, 90}) * vec3(1, 0, 0), vec3(0, 0, 1)));
    for (vec3 angles : {vec3(10, 20, 30), vec3(-40, 100, -170), vec3(0, 0, 179)}) {
        EXPECT_LT(glm::length(EulerOf(RotationFromEuler(angles)) - angles), 0.001f);
    }
}

TEST(Vectors, WhatIsNoListOfNumbersChangesNothing) {
    vec3 value(7);
    EXPECT_FALSE(ParseNumbers("90", &value.x, 3));
    EXPECT_FALSE(ParseNumbers("1 2 3 4", &value.x, 3));
    EXPECT_EQ(value, vec3(7));
    EXPECT_TRUE(ParseNumbers(" 1 2.5  -3 ", &value.x, 3));
    EXPECT_EQ(value, vec3(1, 2.5f, -3));
}
