#pragma once

#include <memory>

#include "boot/FlowStack.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "levels/IComebackReward.h"
#include "levels/IMainProgression.h"
#include "liveops/mapevents/ReengagementReward.h"
#include "map/GateManager.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct ReengagementRewardSystem {
    std::shared_ptr<ReengagementRewardManager> reengagementRewardManager;
    std::shared_ptr<IComebackReward> comebackReward;  // the same
};
struct ReengagementRewardSystemBuilder final
    : SystemBuilder<ReengagementRewardSystem, IMainProgression, IInventoryManager, GateManager, IUserSettings,
                    IConfigurationManager, IFlowStack, PresentPlayer, IFeatureManager, IMapPopupManager> {
    ReengagementRewardSystem Build();
};
