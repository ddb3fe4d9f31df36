#include "shop/items/DeferredPurchaseObservers.h"

namespace ShopItemPurchasing {

using namespace InAppPurchase;

void DeferredIapPurchases::GivePurchaseRewards(const PurchaseEventData& purchase) {
    const PendingIapPurchase* found = purchases->FindPending(purchase);
    if (!found) return;
    const PendingIapPurchase pending = *found;
    const PurchaseInfo info{pending.AnalyticsTag, pending.SessionId, purchase.TransactionData.Id, true};
    purchases->Complete({pending.GameItems, info, purchase.Buyer.empty() ? pending.Buyer : purchase.Buyer});
    reporter->LogPurchaseCompleted(info.AnalyticsTag, pending.GameItems, pending.IapIdentifier, 0, true, info.SessionId,
                                   info.TransactionId);
}

void ShopDeferredPurchaseObserver::GivePurchaseRewards(const PurchaseEventData& purchase) {
    const auto item = Sold(purchase);
    if (!item) return;
    if (player->Owns(purchase.Buyer)) return shop->HandleShopItemBought(*item, purchase);
    std::vector<GameItem> items{{"ShopItem", item->Type, 1}};
    for (const auto& [reward, amount] : item->Rewards) items.push_back({"Inventory", reward.Text(), amount});
    bundles->Complete(
        {std::move(items), {item->Type, purchase.SessionId, purchase.TransactionData.Id, true}, purchase.Buyer});
}

std::optional<CompletedDeferredPurchase> ShopDeferredPurchaseObserver::GetCompletedPurchaseInfo(
    const PurchaseEventData& purchase) const {
    const auto item = Sold(purchase);
    if (!item || !player->Owns(purchase.Buyer)) return {};
    CompletedDeferredPurchase told{.IAPIdentifier = purchase.ProductIdentifier, .RewardsGiven = item->Rewards};
    if (const auto product = products->GetConfigDefinedProduct(purchase.ProductIdentifier))
        told.Title = product->Title();
    return told;
}

}  // namespace ShopItemPurchasing
