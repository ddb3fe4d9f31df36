/*
 * Declares the boot step that gathers what the shop's views work with, and the helper that opens
 * them.
 */
#pragma once

#include <memory>

#include "ads/IRewardedVideoPresenter.h"
#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/AbTests.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "platform/Configuration.h"
#include "shop/IGoogleIABWrapper.h"
#include "shop/IPurchaseFlow.h"
#include "shop/IShopManager.h"
#include "shop/InAppProduct.h"
#include "shop/ShopViewHelper.h"

struct ShopViewsSystem {
    std::shared_ptr<ShopSystem> shop;
    std::shared_ptr<IShopViewHelper> viewHelper;
};
/* The configuration manager, the test model and IGoogleIABWrapper have no field in ShopSystem, so
   code that holds only that system can't reach them through it. */
struct ShopViewsSystemBuilder final
    : SystemBuilder<ShopViewsSystem, IShopManager, IInventoryManager, InAppPurchase::IStore, InAppPurchase::IProducts,
                    InAppPurchase::IPurchaseFlowFactory, IConfigurationManager, IRewardedVideoPresenter, IAbTestModel,
                    IAnalytics, InAppPurchase::IGoogleIABWrapper, IBoostersForSaga> {
    ShopViewsSystem Build();
};
