#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "platform/GameSessions.h"

struct GameSessionSystem {
    std::shared_ptr<IGameSessionManager> gameSessionManager;
};
class GameSessionSystemBuilder final : public SystemBuilder<GameSessionSystem, IGameSessionManagerProvider> {
public:
    using SystemBuilder::SystemBuilder;
    GameSessionSystem Build() override;
};
