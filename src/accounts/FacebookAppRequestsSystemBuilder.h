#pragma once

#include <memory>

#include "accounts/AppRequests.h"
#include "accounts/SocialAccount.h"
#include "accounts/SocialGraph.h"
#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/IInventoryManager.h"

struct FacebookAppRequestsSystem {
    std::shared_ptr<IAppRequestSender> appRequestSender;
    std::shared_ptr<ICooldownRepository> cooldownRepository;
    std::shared_ptr<IAppRequestRepository> repository;
    std::shared_ptr<IAppRequestConsumer> consumer;
};
struct FacebookAppRequestsSystemBuilder final
    : SystemBuilder<FacebookAppRequestsSystem, ISocialGraph, IFacebookCache, IAnalytics, IApplicationLifeCycleEvents,
                    IAccount, IInventoryManager, PresentPlayer> {
    FacebookAppRequestsSystem Build();
};
