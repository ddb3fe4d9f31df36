#include "shop/items/PersistedPurchases.h"

#include <algorithm>
#include <ranges>

namespace ShopItemPurchasing {

void PersistedPurchases::AddPending(PendingIapPurchase purchase) {
    purchases.Pending.push_back(std::move(purchase));
    place.Save(purchases);
}

void PersistedPurchases::RemovePending(std::string_view iapIdentifier) {
    const auto* found = FindPending(iapIdentifier);
    if (!found) return;
    purchases.Pending.erase(purchases.Pending.begin() + (found - purchases.Pending.data()));
    place.Save(purchases);
}

const PendingIapPurchase* PersistedPurchases::FindPending(std::string_view iapIdentifier) const {
    for (const auto& pending : purchases.Pending | std::views::reverse)
        if (pending.IapIdentifier == iapIdentifier) return &pending;
    return nullptr;
}

void PersistedPurchases::Complete(std::string_view iapIdentifier, PurchaseInfo info) {
    const auto* paid = FindPending(iapIdentifier);
    if (!paid) return;
    purchases.Completed.push_back({paid->GameItems, std::move(info)});
    std::erase_if(purchases.Pending, [&](const auto& pending) { return pending.IapIdentifier == iapIdentifier; });
    place.Save(purchases);
}

void PersistedPurchases::AddCompleted(CompletedPurchase purchase) {
    purchases.Completed.push_back(std::move(purchase));
    place.Save(purchases);
}

CompletedPurchase PersistedPurchases::TakeFirstCompleted() {
    CompletedPurchase first = std::move(purchases.Completed.front());
    purchases.Completed.erase(purchases.Completed.begin());
    place.Save(purchases);
    return first;
}

}  // namespace ShopItemPurchasing
