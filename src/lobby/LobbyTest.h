#pragma once

#include "presentation/ViewsFixture.h"

// For tests of the views around levels, and of those of a room above that works with them.
struct LobbyTest : ViewsFixture {
    void Seconds(float seconds) { Frames(static_cast<int>(seconds * 32)); }

    ManagerRepository repository;
};
