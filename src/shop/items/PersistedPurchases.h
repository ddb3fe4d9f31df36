#pragma once

#include "runtime/LocalStorage.h"
#include "shop/IShop.h"

namespace ShopItemPurchasing {

// A bundle for which the store was asked, and has not answered for good.
struct PendingIapPurchase {
    std::string AnalyticsTag, IapIdentifier;
    std::vector<GameItem> GameItems;

    static void Describe(auto& type) {
        type.Json("tag", &PendingIapPurchase::AnalyticsTag).Json("iapIdentifier", &PendingIapPurchase::IapIdentifier);
        type.Json("gameItems", &PendingIapPurchase::GameItems);
    }
};

// All bundles on their way from the wish to the player. They are one text among the preferences, as the inventory is
// another, so that a bundle that is paid or given in one step is never lost or given twice, whenever the game is
// killed.
class PersistedPurchases final : public ICompletedPurchases {
public:
    PersistedPurchases() : purchases(place.Load()) {}

    void AddPending(PendingIapPurchase purchase);
    void RemovePending(std::string_view iapIdentifier);  // the newest for this product
    // The newest one for this product. The store doesn't sell what the player owns already: so of several it is the one
    // that can be paid, and the others were given up.
    const PendingIapPurchase* FindPending(std::string_view iapIdentifier) const;

    // Makes a pending purchase a paid one, and forgets the others for its product.
    void Complete(std::string_view iapIdentifier, PurchaseInfo info);
    void AddCompleted(CompletedPurchase purchase);
    const std::vector<CompletedPurchase>& GetAll() const override { return purchases.Completed; }
    CompletedPurchase TakeFirstCompleted();

private:
    struct Document {
        std::vector<PendingIapPurchase> Pending;
        std::vector<CompletedPurchase> Completed;

        static void Describe(auto& type) {
            type.Json("pendingIapPurchases", &Document::Pending).Json("completedPurchases", &Document::Completed);
        }
    };

    LocalStorageJSONObject<Document> place{"VantrelModules.ShopItemPurchasing", "PendingIAPPurchases"};
    Document purchases;
};

}  // namespace ShopItemPurchasing
