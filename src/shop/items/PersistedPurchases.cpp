#include "shop/items/PersistedPurchases.h"

#include <algorithm>
#include <ranges>

namespace ShopItemPurchasing {

void PersistedPurchases::AddPending(PendingIapPurchase purchase) {
    constexpr size_t MAX_PENDING = 50;
    purchases.Pending.push_back(std::move(purchase));
    if (purchases.Pending.size() > MAX_PENDING) purchases.Pending.erase(purchases.Pending.begin());
    place.Save(purchases);
}

void PersistedPurchases::RemovePending(std::string_view sessionId) {
    std::erase_if(purchases.Pending, [&](const auto& pending) { return pending.SessionId == sessionId; });
    place.Save(purchases);
}

const PendingIapPurchase* PersistedPurchases::FindPending(const InAppPurchase::PurchaseEventData& payment) const {
    for (const auto& pending : purchases.Pending | std::views::reverse) {
        const bool isMeant =
            payment.SessionId.empty() ? player->Owns(pending.Buyer) : pending.SessionId == payment.SessionId;
        if (isMeant && pending.IapIdentifier == payment.ProductIdentifier) return &pending;
    }
    return nullptr;
}

void PersistedPurchases::Complete(CompletedPurchase purchase) {
    std::erase_if(purchases.Pending,
                  [&](const auto& pending) { return pending.SessionId == purchase.PurchaseInfo.SessionId; });
    purchases.Completed.push_back(std::move(purchase));
    place.Save(purchases);
}

std::optional<CompletedPurchase> PersistedPurchases::TakeFirstCompleted() {
    const auto found = std::ranges::find_if(
        purchases.Completed, [&](const CompletedPurchase& purchase) { return player->Owns(purchase.Buyer); });
    if (found == purchases.Completed.end()) return {};
    CompletedPurchase first = std::move(*found);
    purchases.Completed.erase(found);
    place.Save(purchases);
    return first;
}

}  // namespace ShopItemPurchasing
