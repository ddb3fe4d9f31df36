#pragma once

#include <memory>

#include "ads/Placements.h"
#include "analytics/Analytics.h"
#include "boot/ConstantsProvider.h"
#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/tournaments/StarTournament.h"
#include "map/SideMapButtons.h"
#include "platform/Configuration.h"
#include "platform/MapNews.h"
#include "ui/Dialogs.h"

struct StarTournamentSystem {
    std::shared_ptr<StarTournamentFeatureHandler> FeatureHandler;
};
struct StarTournamentSystemBuilder final
    : SystemBuilder<StarTournamentSystem, IInventoryManager, IFeatureManager, IMainProgression, IConfigurationManager,
                    IAccount, RequestFactory, IPlayFlowEvents, IFullScreenManager, IPlacementRunnableRegistry,
                    ISideMapButtonControllerProviderRegistry, ISideButtonsAreaLifecycleHandler, IDialogViewProvider,
                    IAnalytics, PresentPlayer, MapNews, IConstantsProvider> {
    StarTournamentSystem Build();
};
