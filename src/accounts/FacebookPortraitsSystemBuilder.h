#pragma once

#include <memory>

#include "accounts/Portraits.h"
#include "accounts/SocialGraph.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelRequest.h"
#include "cloud/sync/IAccount.h"
#include "platform/SystemInfo.h"

struct FacebookPortraitsSystem {
    std::shared_ptr<IPortraitLoader> portraitLoader;
};
struct FacebookPortraitsSystemBuilder final : SystemBuilder<FacebookPortraitsSystem, ISocialGraph, IVantrelRequest,
                                                            IApplicationLifeCycleEvents, ISystemInfo, IAccount> {
    FacebookPortraitsSystem Build();
};
