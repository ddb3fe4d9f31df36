#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/features/IFeatureManager.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct TreasureHuntSystem {
    std::shared_ptr<TreasureHuntManager> Manager;
};
struct TreasureHuntSystemBuilder final
    : SystemBuilder<TreasureHuntSystem, IFeatureManager, IConfigurationManager, IInventoryManager, IMapPopupManager,
                    MapFacade, ISideMapButtonControllerProviderRegistry> {
    TreasureHuntSystem Build();
};
