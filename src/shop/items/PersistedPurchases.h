#pragma once

#include "cloud/sync/PresentPlayer.h"
#include "runtime/LocalStorage.h"
#include "shop/DeferredPurchases.h"
#include "shop/IShop.h"

namespace ShopItemPurchasing {

// A bundle for which the store was asked, and has not answered for good.
struct PendingIapPurchase {
    std::string AnalyticsTag, IapIdentifier, SessionId;
    std::vector<GameItem> GameItems;
    std::string Buyer;  // see PresentPlayer

    static void Describe(auto& type) {
        type.Json("tag", &PendingIapPurchase::AnalyticsTag).Json("iapIdentifier", &PendingIapPurchase::IapIdentifier);
        type.Json("sessionId", &PendingIapPurchase::SessionId);
        type.Json("gameItems", &PendingIapPurchase::GameItems).Json("buyer", &PendingIapPurchase::Buyer);
    }
};

// All bundles on their way from the wish to the player. They are one text among the preferences, as the inventory is
// another, so that a bundle that is paid or given in one step is never lost or given twice, whenever the game is
// killed.
class PersistedPurchases final : public ICompletedPurchases {
public:
    PersistedPurchases() : purchases(place.Load()) {}

    // Of those that are never paid, only the newest are remembered.
    void AddPending(PendingIapPurchase purchase);
    void RemovePending(std::string_view sessionId);
    // What a payment is for. Where the store doesn't tell its session, it is the newest for the product.
    const PendingIapPurchase* FindPending(const InAppPurchase::PurchaseEventData& payment) const;

    // Paid: from now on it isn't pending, if it was.
    void Complete(CompletedPurchase purchase);
    const std::vector<CompletedPurchase>& GetAll() const override { return purchases.Completed; }
    std::optional<CompletedPurchase> TakeFirstCompleted(const PresentPlayer& player);  // of his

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
