#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "levels/IMainProgression.h"
#include "liveops/offers/VipManager.h"
#include "platform/Configuration.h"
#include "shop/IShopManager.h"

struct VipSystem {
    std::shared_ptr<VipManager> vip;
};
struct VipSystemBuilder final : SystemBuilder<VipSystem, IUserSettings, IConfigurationManager, IMainProgression,
                                              IInventoryManager, IShopManager> {
    VipSystem Build();
};
