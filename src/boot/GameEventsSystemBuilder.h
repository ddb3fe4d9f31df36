#pragma once

#include "boot/GameEventManager.h"
#include "boot/SystemBuilder.h"

struct GameEventsSystem {
    std::shared_ptr<IGameEventManager> gameEventManager;
};

class GameEventsSystemBuilder final : public SystemBuilder<GameEventsSystem> {
public:
    using SystemBuilder::SystemBuilder;
    GameEventsSystem Build() override;
};
