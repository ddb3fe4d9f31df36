// Purchases that were settled while nobody waited for them: the store answered late, or the game was closed. They are
// handed out once the game has started and no purchase runs.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "inventory/GameItems.h"
#include "inventory/InventoryItem.h"
#include "shop/IPurchaseFlow.h"

namespace InAppPurchase {

struct PurchaseEventData {
    std::string ProductIdentifier;  // in full
    std::string SessionId;
    ::TransactionData TransactionData;
    PurchaseStatus Status = PurchaseStatus::Failed;
    std::string Buyer;             // the mark of a CloudUser; empty when it isn't known
    std::optional<ShopItem> Item;  // what he was shown when he went to pay, which the catalogue may no longer have
};

// What the player is told later about a late purchase.
struct CompletedDeferredPurchase {
    std::string IAPIdentifier, Title, Description;
    std::vector<ItemAmount> RewardsGiven;
    std::string Receiver;  // the mark of a CloudUser: whoever plays next isn't told

    static void Describe(auto& type) {
        using Purchase = CompletedDeferredPurchase;
        type.Json("IAPIdentifier", &Purchase::IAPIdentifier).Json("Title", &Purchase::Title);
        type.Json("Description", &Purchase::Description).Json("RewardsGiven", &Purchase::RewardsGiven);
        type.Json("Receiver", &Purchase::Receiver);
    }
};

// Gives some of the products that are sold for money.
class IDeferredPurchaseObserver {
public:
    virtual ~IDeferredPurchaseObserver() = default;
    // Whether it gives this one. When nobody does, the purchase stays with the store, and is asked for again.
    virtual bool IsPurchaseRelevantForObserver(const PurchaseEventData& purchase) const = 0;
    // Gives the rewards within this call. Afterwards the purchase counts as settled.
    virtual void GivePurchaseRewards(const PurchaseEventData& purchase) = 0;
    // Called before the rewards are given. Returns what to tell the player, or nothing if there should be no popup.
    virtual std::optional<CompletedDeferredPurchase> GetCompletedPurchaseInfo(
        const PurchaseEventData& purchase) const = 0;
};

class IDeferredPurchaseNotifier {
public:
    virtual ~IDeferredPurchaseNotifier() = default;
    // Registers an observer while the game boots. Registering it again changes nothing.
    virtual void Register(std::shared_ptr<IDeferredPurchaseObserver> observer) = 0;
};

// Purchases that were given to the player, but that he hasn't been told of yet. They survive a restart. There is one
// entry for each product.
class IPersistedCompletedDeferredPurchases {
public:
    virtual ~IPersistedCompletedDeferredPurchases() = default;
    virtual std::vector<CompletedDeferredPurchase> GetCompletedDeferredPurchases() const = 0;
    virtual void SaveCompletedPurchase(const IDeferredPurchaseObserver& observer,
                                       const PurchaseEventData& purchase) = 0;
    virtual void DeleteCompletedDeferredPurchase(const CompletedDeferredPurchase& purchase) = 0;
};

}  // namespace InAppPurchase
