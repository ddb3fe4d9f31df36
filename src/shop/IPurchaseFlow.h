// Buying one product for money. To sell something, ask IPurchaseFlowFactory for a flow, run it, and give what was paid
// for in the step in which it ends:
//
//   const EnumeratorResult<PurchaseResult> result;
//   co_yield purchaseFlows->CreatePurchaseFlow()->DoPurchase(product, result);
//   if (result.value.Status == PurchaseStatus::Succeeded) ...  // no wait before the goods are in the inventory
//
// From the next frame on the purchase counts as settled, however the game ends. One that is settled later, or after a
// restart, comes to the observers of DeferredPurchases.h.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/GuardedEvent.h"
#include "inventory/GameItems.h"
#include "runtime/Routine.h"
#include "shop/ShopItem.h"

namespace InAppPurchase {

enum class PurchaseStatus : int {
    Succeeded = 0,
    Initiated = 1,
    Failed = 2,
    Cancelled = 3,
    AnotherPurchaseInProgress = 4,
    Deferred = 5  // still to be paid, or the player has left the store before it answered
};

struct PurchaseResult {
    PurchaseStatus Status = PurchaseStatus::Failed;
    std::string Error;
    std::string SessionId;
    ::TransactionData TransactionData;  // empty without a payment
    std::optional<ShopItem> Item;       // what the player was shown, if it is from the catalogue
};

// Tells whether the store could be asked, and if not, why.
struct Result {
    bool Succeeded = false;
    std::string Error;
};

struct SucceededPurchase {
    std::string FullIdentifier;
    double Price = 0;  // as configured
    std::string SessionId;
};

class IUser {
public:
    virtual ~IUser() = default;
    virtual bool IsPayingUser() const = 0;
    virtual void MarkAsPayingUser() = 0;
};

class IPurchaseFlow {
public:
    virtual ~IPurchaseFlow() = default;
    // Buys a product while a view asks the player to wait. If the store refuses or is late, he is told so before this
    // ends. If another purchase is running, it ends at once. If you need to recognise the payment later, even after a
    // restart, set the result's SessionId or Item first. The payment will contain it.
    virtual Routine DoPurchase(std::shared_ptr<const InAppProduct> product,
                               EnumeratorResult<PurchaseResult> result) = 0;
};

class IPurchaseFlowFactory {
public:
    virtual ~IPurchaseFlowFactory() = default;
    virtual std::shared_ptr<IPurchaseFlow> CreatePurchaseFlow() = 0;
};

class IStore {
public:
    virtual ~IStore() = default;
    GuardedEvent<const SucceededPurchase&> PurchaseSucceededEvent;

    virtual bool IsSessionActive() const = 0;
    virtual std::shared_ptr<IUser> User() const = 0;
    // Buys a product without showing a view.
    virtual Routine Purchase(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) = 0;
    // Asks the store what it sells, and what the player owns there.
    virtual Routine UpdateStoreProducts(EnumeratorResult<Result> result) = 0;
};

}  // namespace InAppPurchase
