/*
 * Declares the boot step that makes the shop manager from four other systems: the coin display,
 * the user settings, the inventory and the configuration.
 */
#pragma once

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "platform/Configuration.h"
#include "shop/IShopManager.h"
#include "shop/ShopManagerInterface.h"

struct ShopManagerSystem {
    std::shared_ptr<IShopManager> shopManager;
};
struct ShopManagerSystemBuilder final
    : SystemBuilder<ShopManagerSystem, IShopManagerInterface, IUserSettings, IInventoryManager, IConfigurationManager> {
    ShopManagerSystem Build();
};
