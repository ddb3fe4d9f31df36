#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "platform/GameSessions.h"

struct GameSessionSystem {
    std::shared_ptr<IGameSessionManager> gameSessionManager;
};
struct GameSessionSystemBuilder final : SystemBuilder<GameSessionSystem, IGameSessionManagerProvider> {
    GameSessionSystem Build();
};
