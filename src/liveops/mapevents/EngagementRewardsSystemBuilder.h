#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/IInventoryManager.h"
#include "liveops/mapevents/EngagementRewards.h"
#include "notifications/DeepLinks.h"
#include "platform/MapPopupManager.h"

struct EngagementRewardsSystem {
    std::shared_ptr<EngagementRewards> engagementRewards;
};
struct EngagementRewardsSystemBuilder final
    : SystemBuilder<EngagementRewardsSystem, RequestFactory, IAccount, IInventoryManager, PresentPlayer,
                    IDeepLinkHandlersRegistry, IMapPopupManager> {
    EngagementRewardsSystem Build();
};
