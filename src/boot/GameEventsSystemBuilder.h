#pragma once

#include "boot/GameEventManager.h"
#include "boot/SystemBuilder.h"

struct GameEventsSystem {
    std::shared_ptr<IGameEventManager> gameEventManager;
};

struct GameEventsSystemBuilder final : SystemBuilder<GameEventsSystem> {
    GameEventsSystem Build();
};
