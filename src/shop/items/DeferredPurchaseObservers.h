// Gives the products that are paid while nobody waits for them.
#pragma once

#include "shop/DeferredPurchases.h"
#include "shop/IShopManager.h"
#include "shop/items/BundleReports.h"
#include "shop/items/PersistedPurchases.h"

namespace ShopItemPurchasing {

// The bundles that modules sell. They are given the next time that paid bundles are given out.
class DeferredIapPurchases final : public InAppPurchase::IDeferredPurchaseObserver {
public:
    DeferredIapPurchases(std::shared_ptr<PersistedPurchases> purchases, std::shared_ptr<BundleReports> reporter)
        : purchases(std::move(purchases)), reporter(std::move(reporter)) {}

    bool IsPurchaseRelevantForObserver(const InAppPurchase::PurchaseEventData& purchase) const override {
        return purchases->FindPending(purchase);
    }
    void GivePurchaseRewards(const InAppPurchase::PurchaseEventData& purchase) override;
    // The module that has sold the bundle shows it, so there is no popup.
    std::optional<InAppPurchase::CompletedDeferredPurchase> GetCompletedPurchaseInfo(
        const InAppPurchase::PurchaseEventData&) const override {
        return {};
    }

private:
    std::shared_ptr<PersistedPurchases> purchases;
    std::shared_ptr<BundleReports> reporter;
};

// What the player was shown for a product, or else the catalogue has, unless it was bought as somebody's bundle: nobody
// gets both. For another player than the present one it waits among the bundles.
class ShopDeferredPurchaseObserver final : public InAppPurchase::IDeferredPurchaseObserver {
public:
    ShopDeferredPurchaseObserver(std::shared_ptr<IShopManager> shop, std::shared_ptr<InAppPurchase::IProducts> products,
                                 std::shared_ptr<PersistedPurchases> bundles, std::shared_ptr<PresentPlayer> player)
        : shop(std::move(shop)),
          products(std::move(products)),
          bundles(std::move(bundles)),
          player(std::move(player)) {}

    bool IsPurchaseRelevantForObserver(const InAppPurchase::PurchaseEventData& purchase) const override {
        return !bundles->FindPending(purchase) && Sold(purchase);
    }
    void GivePurchaseRewards(const InAppPurchase::PurchaseEventData& purchase) override;
    std::optional<InAppPurchase::CompletedDeferredPurchase> GetCompletedPurchaseInfo(
        const InAppPurchase::PurchaseEventData& purchase) const override;

private:
    std::optional<ShopItem> Sold(const InAppPurchase::PurchaseEventData& purchase) const {
        return purchase.Item ? purchase.Item : shop->GetShopItemFromFullIapIdentifier(purchase.ProductIdentifier);
    }

    std::shared_ptr<IShopManager> shop;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::shared_ptr<PersistedPurchases> bundles;
    std::shared_ptr<PresentPlayer> player;
};

}  // namespace ShopItemPurchasing
