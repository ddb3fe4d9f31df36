#pragma once

#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/offers/PiggyBankManager.h"
#include "shop/IShopManager.h"

// Listens to all levels, and to the shop.
class PiggyBankProvider final : public IPiggyBankProvider {
public:
    PiggyBankProvider(std::shared_ptr<IShopManager> shop, std::shared_ptr<InAppPurchase::IProducts> products,
                      IPlayFlowEvents& playFlows);

    std::string GetFormattedPrice(ShopItemIdentifier item) const override;
    std::shared_ptr<const InAppPurchase::InAppProduct> GetProduct(ShopItemIdentifier item) const override;

private:
    void Follow(ILevelAttempt& attempt);

    std::shared_ptr<IShopManager> shop;
    std::shared_ptr<InAppPurchase::IProducts> products;
    std::vector<Subscription> subscriptions;
};
