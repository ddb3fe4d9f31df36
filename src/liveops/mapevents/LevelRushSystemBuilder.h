#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/mapevents/LevelRush.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct LevelRushSystem {
    std::shared_ptr<LevelRush> levelRush;
};
struct LevelRushSystemBuilder final
    : SystemBuilder<LevelRushSystem, IFeatureManager, MapFacade, IMainProgression, IMapPopupManager,
                    IConfigurationManager, IInventoryManager, IAccount, IUserSettings> {
    LevelRushSystem Build();
};
