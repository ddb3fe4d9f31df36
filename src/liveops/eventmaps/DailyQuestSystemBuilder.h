#pragma once

#include <memory>

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"
#include "cloud/sync/UserSynchronization.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/eventmaps/DailyQuest.h"
#include "liveops/features/IFeatureManager.h"
#include "map/EventEntrance.h"
#include "map/IDailyQuest.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"
#include "shop/IShopManager.h"

// The model, its popup on the map, and its row behind the events button.
struct DailyQuestSystem {
    std::shared_ptr<DailyQuest> dailyQuest;
    std::shared_ptr<IDailyQuest> forOthers;  // the same
};
struct DailyQuestSystemBuilder final
    : SystemBuilder<DailyQuestSystem, IUserSettings, IConfigurationManager, IMainProgression, IInventoryManager,
                    IShopManager, IAccount, IUserDeletion, IFeatureManager, PresentPlayer, MapFacade, IMapPopupManager,
                    EventEntrances, IConstantsProvider> {
    DailyQuestSystem Build();
};
