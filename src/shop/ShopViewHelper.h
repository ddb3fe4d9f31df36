#pragma once

#include <memory>

#include "ads/IRewardedVideoPresenter.h"
#include "inventory/IInventoryManager.h"
#include "shop/IPurchaseFlow.h"
#include "shop/IShopManager.h"
#include "shop/ShopBundlesABTest.h"
#include "shop/ShopConfig.h"

// What the shop's views work with.
struct ShopSystem {
    std::shared_ptr<IShopManager> shopManager;
    std::shared_ptr<IInventoryManager> inventory;

    // Null where nothing is sold for money.
    std::shared_ptr<InAppPurchase::IStore> store;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::shared_ptr<InAppPurchase::IPurchaseFlowFactory> purchaseFlowFactory;

    std::shared_ptr<const ShopConfig> config = std::make_shared<ShopConfig>();  // as it was when the game started
    std::shared_ptr<IRewardedVideoPresenter> videos = std::make_shared<NoRewardedVideos>();
    std::shared_ptr<const ShopBundlesABTestListener> bundlesTest;  // may be missing
    std::shared_ptr<IAnalytics> analytics;                         // may be missing

    void AskForPrices() const;                            // if the store was out of reach when the game started
    std::string GetPackSize(const ShopItem& item) const;  // "x3"; empty unless it is a pack of one thing
};

class ShopViewHelper final : public IShopViewHelper {
public:
    explicit ShopViewHelper(ShopSystem shop) : shop(std::move(shop)) {}

    void ShowShopView(int neededCoins) override;
    // Where no store sells anything, it tells who lacks coins where they are found.
    Routine ShowShopViewAndWait(int neededCoins) override;
    void ShowBuyItemView(ShopItemIdentifier item, std::function<void(bool)> onComplete) override;
    Routine ShowBuyItemViewAndWait(ShopItemIdentifier item, std::function<void(bool)> onComplete) override;

private:
    static Routine TellWhereCoinsAre(int missing);

    ShopSystem shop;
};

struct ShopViewsSystem {
    std::shared_ptr<ShopSystem> shop;
    std::shared_ptr<IShopViewHelper> viewHelper;
};
class ShopViewsSystemBuilder final
    : public SystemBuilder<ShopViewsSystem, IShopManager, IInventoryManager, InAppPurchase::IStore,
                           InAppPurchase::IProducts, InAppPurchase::IPurchaseFlowFactory, IConfigurationManager,
                           IAbTestModel, IAnalytics> {
public:
    using SystemBuilder::SystemBuilder;
    ShopViewsSystem Build() override;
};
