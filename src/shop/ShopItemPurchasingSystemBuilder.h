#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/GameItems.h"
#include "shop/DeferredPurchases.h"
#include "shop/IPurchaseFlow.h"
#include "shop/IShop.h"
#include "shop/IShopManager.h"
#include "shop/InAppProduct.h"

namespace ShopItemPurchasing {

struct ShopItemPurchasingSystem {
    std::shared_ptr<IShop> shop;
    std::shared_ptr<ICompletedPurchases> completedPurchases;
};
// Also registers the observers that give the catalogue's products when they are paid late, and what gives game items of
// the types "Inventory" and "ShopItem".
struct ShopItemPurchasingSystemBuilder final
    : SystemBuilder<ShopItemPurchasingSystem, InAppPurchase::IProducts, InAppPurchase::IPurchaseFlowFactory,
                    IShopManager, ISupportedGameItemsRegistry, InAppPurchase::IDeferredPurchaseNotifier, IAnalytics,
                    PresentPlayer, InAppPurchase::IUser, IUserSettings> {
    ShopItemPurchasingSystem Build();
};

}  // namespace ShopItemPurchasing
