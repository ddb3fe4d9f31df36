#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/mapevents/FindTheDifference.h"
#include "map/MapFlow.h"
#include "map/SideMapButtons.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct FindTheDifferenceSystem {
    std::shared_ptr<FindTheDifferenceManager> manager;
};
struct FindTheDifferenceSystemBuilder final
    : SystemBuilder<FindTheDifferenceSystem, IFeatureManager, IMainProgression, IInventoryManager,
                    IConfigurationManager, MapFacade, IMapPopupManager, ISideMapButtonControllerProviderRegistry> {
    FindTheDifferenceSystem Build();
};
