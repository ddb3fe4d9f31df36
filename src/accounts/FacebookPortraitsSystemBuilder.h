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
class FacebookPortraitsSystemBuilder final
    : public SystemBuilder<FacebookPortraitsSystem, ISocialGraph, IVantrelRequest, IApplicationLifeCycleEvents,
                           ISystemInfo, IAccount> {
public:
    using SystemBuilder::SystemBuilder;
    FacebookPortraitsSystem Build() override;
};
