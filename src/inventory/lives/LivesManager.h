#pragma once

#include "boot/ApplicationLifeCycleEvents.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "inventory/LivesConfig.h"
#include "inventory/RegeneratingItemService.h"
#include "platform/Configuration.h"

class LivesManager final : public ILivesManager {
public:
    LivesManager(IApplicationLifeCycleEvents& lifeCycle, std::shared_ptr<IInventoryManager> inventory,
                 std::shared_ptr<ITimeTracker> timeTracker, std::shared_ptr<IConfigurationManager> configuration);

    int LifeRegenerationMaxCount() const override { return regeneration.MaxItems(); }
    int GetRegenerationTimeLeft(InventoryItem kind) const override;
    void ChangeMaxLives(int newCount) override;
    int GetTimeLeftForInfiniteLives() const override;
    bool IsOutOfLives() const override { return !HasUnlimitedLives() && inventory->Lives() < 1; }
    void UseLifeIfNotUnlimited(const std::string& cause) override;
    void FillAllLives(std::optional<std::string> cause) override;

    void SetLoggedIn(bool isLoggedIn) override;

private:
    void BootCompleted();
    void ItemChanged(const ItemChangeInfo& change);
    std::shared_ptr<const LivesConfig> Config() const { return configuration->GetConfig<LivesConfig>(); }
    int DefaultMaxLives() const { return isLoggedIn ? Config()->LoggedInMaxlives : Config()->NotLoggedInMaxlives; }

    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<ITimeTracker> timeTracker;
    std::shared_ptr<IConfigurationManager> configuration;
    RegeneratingItemService regeneration;
    bool isLoggedIn = false;
    Subscription boot, changes, expiries;
};
