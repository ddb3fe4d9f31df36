#pragma once

#include <memory>

#include "ads/IRewardedVideoPresenter.h"
#include "analytics/Analytics.h"
#include "shop/IPurchaseFlow.h"
#include "shop/IShopManager.h"
#include "shop/ShopBundlesABTest.h"
#include "shop/ShopConfig.h"

class IBoostersForSaga;
class IInventoryManager;

// What shops work with: the game's own, and those of other modules.
struct ShopSystem {
    std::shared_ptr<IShopManager> shopManager;
    std::shared_ptr<IInventoryManager> inventory;

    // These are null where nothing is sold for money.
    std::shared_ptr<InAppPurchase::IStore> store;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::shared_ptr<InAppPurchase::IPurchaseFlowFactory> purchaseFlowFactory;

    std::shared_ptr<const ShopConfig> config = std::make_shared<ShopConfig>();  // as it was when the game started
    std::shared_ptr<IRewardedVideoPresenter> videos = std::make_shared<NoRewardedVideos>();  // watched for coins
    std::shared_ptr<const ShopBundlesABTestListener> bundlesTest;                            // may be missing
    std::shared_ptr<IAnalytics> analytics;                                                   // may be missing
    std::shared_ptr<IBoostersForSaga> boosters;                                              // may be missing
    bool chargesNothing = false;  // set when the store only pretends; the prices then say so

    void AskForPrices() const;  // asks again if the store couldn't be reached when the game started
    std::string GetPackSize(const ShopItem& item) const;  // "x3"; empty unless it is a pack of one thing

    // What can be bought now. Null for what costs coins, or isn't for sale. As long as the store hasn't said what it
    // sells, all that is configured can be tried: buying waits for its answer.
    std::shared_ptr<const InAppPurchase::InAppProduct> FindProduct(const ShopItem& item) const;
    // Buys an item for money. The player gets what he has seen when he paid, in the step in which it was paid, and
    // before the caller goes on. If the screen may be closed meanwhile, run this on a fiber of its own.
    Routine Buy(ShopItem item, EnumeratorResult<InAppPurchase::PurchaseStatus> status) const {
        return Buy(*this, std::move(item), status);
    }

private:
    static Routine Buy(ShopSystem shop, ShopItem item, EnumeratorResult<InAppPurchase::PurchaseStatus> status);
};

class ShopViewHelper final : public IShopViewHelper {
public:
    explicit ShopViewHelper(std::shared_ptr<const ShopSystem> shop) : shop(std::move(shop)) {}

    void ShowShopView(int neededCoins) override;
    // These open the shop's views. Where no store sells anything, a player who lacks coins is told where to find some.
    Routine ShowShopViewAndWait(int neededCoins) override;
    void ShowBuyItemView(ShopItemIdentifier item, std::function<void(bool)> onComplete) override;
    Routine ShowBuyItemViewAndWait(ShopItemIdentifier item, std::function<void(bool)> onComplete) override;

private:
    static Routine TellWhereCoinsAre(int missing);

    std::shared_ptr<const ShopSystem> shop;
};
