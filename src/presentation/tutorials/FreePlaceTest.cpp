#include "presentation/FreePlace.h"

#include <gtest/gtest.h>

TEST(FreePlace, CoversNothingAndStaysNearby) {
    const Rect area{-300, -300, 600, 500};
    const vec2 size(280, 90), wanted(0, -255);
    EXPECT_EQ(FindFreePlace(area, size, {}, wanted), wanted);

    const Rect taken[]{Rect::FromCenter({0, -200}, {160, 160}), Rect::FromCenter({-200, 0}, {200, 80})};
    const vec2 found = FindFreePlace(area, size, taken, wanted);
    EXPECT_EQ(CoveredArea(Rect::FromCenter(found, size), taken), 0);
    EXPECT_LT(glm::distance(found, wanted), 200);

    // No room at all: it stays in the area.
    const Rect everything[]{area};
    EXPECT_EQ(FindFreePlace(area, size, everything, wanted), wanted);
}
