#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/RewardFlows.h"
#include "ui/UIController.h"

struct RewardsFactorySystem {
    std::shared_ptr<DefaultRewardFlowFactory> rewardFlows;
    std::shared_ptr<DefaultGiftRewardFlowFactory> giftRewardFlows;
};
struct RewardsFactorySystemBuilder final : SystemBuilder<RewardsFactorySystem, IUIController> {
    RewardsFactorySystem Build();
};
