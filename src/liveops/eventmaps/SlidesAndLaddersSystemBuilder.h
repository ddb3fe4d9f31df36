#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "liveops/eventmaps/SlidesAndLadders.h"
#include "liveops/features/IFeatureManager.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"
#include "presentation/ViewTutorials.h"

struct SlidesAndLaddersSystem {
    std::shared_ptr<SlidesAndLaddersHandler> Handler;
};
struct SlidesAndLaddersSystemBuilder final
    : SystemBuilder<SlidesAndLaddersSystem, IFeatureManager, IConfigurationManager, IInventoryManager, IMapPopupManager,
                    MapFacade, ISideMapButtonControllerProviderRegistry, IUserSettings, IAnalytics,
                    ITutorialConditionRegistry> {
    SlidesAndLaddersSystem Build();
};
