// How modules sell bundles of whatever can be given, for coins or for money. Buying pays for a bundle, which is then
// kept on this device until it is given out:
//
//   shop->Purchase({.iapIdentifier = item.FullIAPIdentifier(), .gameItems = items}, "specialOffer",
//                  [shop] { shop->DistributeCompletedPurchases(); });
#pragma once

#include <string>
#include <vector>

#include "engine/scene/Handle.h"
#include "engine/scene/SceneObject.h"
#include "inventory/GameItems.h"
#include "runtime/Routine.h"

namespace ShopItemPurchasing {

struct PurchaseDTO {
    std::string iapIdentifier;  // of the product, in full; empty for what costs coins
    int coinPrice = 0;
    Handle<SceneObject> coinAnimationTarget;  // the object to which the coins fly
    std::vector<GameItem> gameItems;
};

class IShop {
public:
    virtual ~IShop() = default;
    // The tag says where it was started, for reports. `done` is called when it has ended, whether something was bought
    // or not; for a bundle that costs nothing, before this returns. False while another purchase runs: nothing happens.
    virtual bool Purchase(PurchaseDTO purchase, std::string tag, Callback done) = 0;
    // Gives what the present player has paid for: just now, late, or before the game was closed.
    virtual void DistributeCompletedPurchases() = 0;
};

// What is known of a payment.
struct PurchaseInfo {
    std::string AnalyticsTag;
    std::optional<std::string> SessionId, TransactionId;  // of those with money
    bool DeferredPurchase = false;

    static void Describe(auto& type) {
        type.Json("tag", &PurchaseInfo::AnalyticsTag).Json("sessionId", &PurchaseInfo::SessionId);
        type.Json("transactionId", &PurchaseInfo::TransactionId).Json("deferred", &PurchaseInfo::DeferredPurchase);
    }
};

struct CompletedPurchase {
    std::vector<GameItem> GameItems;
    ::ShopItemPurchasing::PurchaseInfo PurchaseInfo;
    std::string Buyer;  // the mark of a CloudUser

    static void Describe(auto& type) {
        type.Json("gameItems", &CompletedPurchase::GameItems).Json("info", &CompletedPurchase::PurchaseInfo);
        type.Json("buyer", &CompletedPurchase::Buyer);
    }
};

// What was paid for, and not given yet.
class ICompletedPurchases {
public:
    virtual ~ICompletedPurchases() = default;
    virtual const std::vector<CompletedPurchase>& GetAll() const = 0;
};

}  // namespace ShopItemPurchasing
