#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "liveops/eventmaps/TreasureHunt.h"
#include "liveops/features/IFeatureManager.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopups.h"

struct TreasureHuntSystem {
    std::shared_ptr<TreasureHuntManager> Manager;
};
class TreasureHuntSystemBuilder final
    : public SystemBuilder<TreasureHuntSystem, IFeatureManager, IConfigurationManager, IInventoryManager,
                           IMapPopupManager, MapFacade, ISideMapButtonControllerProviderRegistry> {
public:
    using SystemBuilder::SystemBuilder;
    TreasureHuntSystem Build() override;
};
