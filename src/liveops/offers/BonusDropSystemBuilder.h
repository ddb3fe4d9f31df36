#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/offers/BonusDropManager.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct BonusDropSystem {
    std::shared_ptr<BonusDropManager> bonusDrops;
};
struct BonusDropSystemBuilder final
    : SystemBuilder<BonusDropSystem, IInventoryManager, IBoostersForSaga, IMainProgression, IUserSettings,
                    IConfigurationManager, IMapPopupManager> {
    BonusDropSystem Build();
};
