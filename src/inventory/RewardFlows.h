// Ways to show a reward that modules are handed, so that they don't know the screens: they describe it, and run the
// flow.
#pragma once

#include <memory>
#include <string>

#include "inventory/VisualTransactions.h"
#include "ui/UIController.h"

class IRewardData {
public:
    virtual ~IRewardData() = default;
    virtual std::shared_ptr<IVisualTransaction> Transaction() const = 0;
};
class IRewardFlow {
public:
    virtual ~IRewardFlow() = default;
    virtual Routine Run() = 0;
};
class IRewardFlowFactory {
public:
    virtual ~IRewardFlowFactory() = default;
    virtual std::shared_ptr<IRewardFlow> CreateRewardFlow(std::shared_ptr<IRewardData> data) = 0;
};

// For the flow that shows the items, and lets them fly to their counters.
class DefaultRewardData : public IRewardData {
public:
    std::shared_ptr<IVisualTransaction> Transaction() const override { return transaction; }

    std::shared_ptr<InventoryItemTransaction> transaction;
    bool blockOtherViews = false;
};

enum class GiftRewardTier : int { Regular = -1, Silver = 0, Gold = 1, Bronze = 2, Diamond = 3 };

// For the flow that puts them into a chest first, which the player opens.
class DefaultGiftRewardData final : public DefaultRewardData {
public:
    DefaultGiftRewardData() { blockOtherViews = true; }

    GiftRewardTier rewardTier = GiftRewardTier::Bronze;
    bool tapToOpen = true;  // else it opens by itself
    std::string rewardText;
};

class DefaultRewardFlowFactory final : public IRewardFlowFactory {
public:
    explicit DefaultRewardFlowFactory(std::shared_ptr<IUIController> controller) : controller(std::move(controller)) {}
    std::shared_ptr<IRewardFlow> CreateRewardFlow(std::shared_ptr<IRewardData> data) override;

private:
    std::shared_ptr<IUIController> controller;
};
class DefaultGiftRewardFlowFactory final : public IRewardFlowFactory {
public:
    explicit DefaultGiftRewardFlowFactory(std::shared_ptr<IUIController> controller)
        : controller(std::move(controller)) {}
    std::shared_ptr<IRewardFlow> CreateRewardFlow(std::shared_ptr<IRewardData> data) override;

private:
    std::shared_ptr<IUIController> controller;
};
