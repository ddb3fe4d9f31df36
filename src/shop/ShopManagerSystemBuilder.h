#pragma once

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "platform/Configuration.h"
#include "shop/IShopManager.h"

// What players see while they spend coins.
class IShopManagerInterface {
public:
    virtual ~IShopManagerInterface() = default;
    // Who can't afford it is offered coins; who can sees them fly to the object that is bought with.
    virtual Routine TrySpendingCoins(bool canAfford, ShopItem item, Handle<SceneObject> target) = 0;
};

class ShopManagerInterface final : public IShopManagerInterface {
public:
    Routine TrySpendingCoins(bool canAfford, ShopItem item, Handle<SceneObject> target) override;
};

struct ShopManagerSystem {
    std::shared_ptr<IShopManager> shopManager;
};
class ShopManagerSystemBuilder final : public SystemBuilder<ShopManagerSystem, IShopManagerInterface, IUserSettings,
                                                            IInventoryManager, IConfigurationManager> {
public:
    using SystemBuilder::SystemBuilder;
    ShopManagerSystem Build() override;
};
