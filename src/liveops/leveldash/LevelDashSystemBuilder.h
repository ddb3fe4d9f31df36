#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/ConstantsProvider.h"
#include "boot/GameEventManager.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/leveldash/LevelDash.h"
#include "map/MapFlow.h"
#include "map/SideMapButtons.h"
#include "platform/Configuration.h"
#include "platform/GameSessions.h"
#include "platform/MapPopupManager.h"
#include "ui/Dialogs.h"

struct LevelDashSystem {
    std::shared_ptr<LevelDashManager> levelDashManager;
};
struct LevelDashSystemBuilder final
    : SystemBuilder<LevelDashSystem, IFeatureManager, IMainProgression, IInventoryManager, IConfigurationManager,
                    RequestFactory, IAccount, PresentPlayer, IGameEventManager, IAnalytics, MapFacade, IMapPopupManager,
                    IGameSessionManager, ISideMapButtonControllerProviderRegistry, IDialogViewProvider,
                    IConstantsProvider> {
    LevelDashSystem Build();
};
