#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "liveops/eventmaps/OneLifeChallenge.h"
#include "liveops/features/IFeatureManager.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct OneLifeChallengeSystem {
    std::shared_ptr<OneLifeChallengeManager> Manager;
};
struct OneLifeChallengeSystemBuilder final
    : SystemBuilder<OneLifeChallengeSystem, IFeatureManager, IConfigurationManager, IInventoryManager, IMapPopupManager,
                    MapFacade, ISideMapButtonControllerProviderRegistry> {
    OneLifeChallengeSystem Build();
};
