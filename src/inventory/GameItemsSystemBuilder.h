#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "inventory/GameItems.h"

struct GameItemsSystem {
    std::shared_ptr<ISupportedGameItemsRegistry> supportedGameItemsRegistry;
};
class GameItemsSystemBuilder final : public SystemBuilder<GameItemsSystem, IAnalytics> {
public:
    using SystemBuilder::SystemBuilder;
    GameItemsSystem Build() override;
};
