#pragma once

#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/offers/PiggyBankManager.h"
#include "shop/ShopViewHelper.h"

// Listens to all levels, and to the shop.
class PiggyBankProvider final : public IPiggyBankProvider {
public:
    PiggyBankProvider(std::shared_ptr<const ShopSystem> shop, IPlayFlowEvents& playFlows);

    std::string GetFormattedPrice(ShopItemIdentifier item) const override;
    Routine Buy(ShopItemIdentifier item, EnumeratorResult<InAppPurchase::PurchaseStatus> status) const override;

private:
    void Follow(ILevelAttempt& attempt);

    std::shared_ptr<const ShopSystem> shop;
    std::vector<Subscription> subscriptions;
};
