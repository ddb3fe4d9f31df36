#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/features/IFeatureManager.h"
#include "map/MapFlow.h"
#include "map/SideMapButtons.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"
#include "ui/Dialogs.h"

struct EndlessChallengeSystem {
    std::shared_ptr<EndlessChallengeHandler> endlessChallengeHandler;
};
struct EndlessChallengeSystemBuilder final
    : SystemBuilder<EndlessChallengeSystem, IFeatureManager, IMainProgression, IConfigurationManager, IInventoryManager,
                    RequestFactory, IAccount, PresentPlayer, IAnalytics, MapFacade, IMapPopupManager,
                    ISideMapButtonControllerProviderRegistry, ISpinnerViewController, TargetingParametersHandler> {
    EndlessChallengeSystem Build();
};
