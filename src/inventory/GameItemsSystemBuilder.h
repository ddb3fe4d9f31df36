#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "inventory/GameItems.h"

struct GameItemsSystem {
    std::shared_ptr<ISupportedGameItemsRegistry> supportedGameItemsRegistry;
};
struct GameItemsSystemBuilder final : SystemBuilder<GameItemsSystem, IAnalytics> {
    GameItemsSystem Build();
};
