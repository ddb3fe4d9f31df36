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
    std::string Buyer;  // the mark of a CloudUser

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
    explicit PersistedPurchases(std::shared_ptr<PresentPlayer> player)
        : player(std::move(player)), purchases(place.Load()) {}

    // Notes a purchase that has begun. Many are never paid, so only the newest ones are remembered.
    void AddPending(PendingIapPurchase purchase);
    void RemovePending(std::string_view sessionId);
    // The purchase that a payment belongs to. If its session isn't known, this is the present player's newest one for
    // the product.
    const PendingIapPurchase* FindPending(const InAppPurchase::PurchaseEventData& payment) const;

    // Notes that a purchase was paid. It is no longer pending then.
    void Complete(CompletedPurchase purchase);
    const std::vector<CompletedPurchase>& GetAll() const override { return purchases.Completed; }
    // One that belongs to the present player.
    std::optional<CompletedPurchase> TakeFirstCompleted();

private:
    struct Document {
        std::vector<PendingIapPurchase> Pending;
        std::vector<CompletedPurchase> Completed;

        static void Describe(auto& type) {
            type.Json("pendingIapPurchases", &Document::Pending).Json("completedPurchases", &Document::Completed);
        }
    };

    std::shared_ptr<PresentPlayer> player;
    LocalStorageJSONObject<Document> place{"VantrelModules.ShopItemPurchasing", "PendingIAPPurchases"};
    Document purchases;
};

}  // namespace ShopItemPurchasing
