#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/RewardFlows.h"
#include "ui/UIController.h"

struct RewardsFactorySystem {
    std::shared_ptr<DefaultRewardFlowFactory> rewardFlows;
    std::shared_ptr<DefaultGiftRewardFlowFactory> giftRewardFlows;
};
class RewardsFactorySystemBuilder final : public SystemBuilder<RewardsFactorySystem, IUIController> {
public:
    using SystemBuilder::SystemBuilder;
    RewardsFactorySystem Build() override;
};
