#pragma once

#include "map/MapTypes.h"
#include "presentation/ViewsFixture.h"

// For tests of views over the map.
struct HudTest : ViewsFixture {
    HudTest() : ViewsFixture(RegisterMapTypes) {}

    void Seconds(float seconds) { Frames(static_cast<int>(seconds * 32)); }

    ManagerRepository repository;
};
