#pragma once

#include <memory>

#include "ads/Placements.h"
#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"

struct PlacementSystem {
    std::shared_ptr<IPlacementRunner> placementRunner;
    std::shared_ptr<IPlacementRunnableRegistry> placementRunnableRegistry;
};
struct PlacementSystemBuilder final : SystemBuilder<PlacementSystem, IConfigurationManager, IAnalytics> {
    PlacementSystem Build();
};
