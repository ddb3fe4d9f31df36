#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "runtime/Routine.h"
#include "shop/DeferredPurchases.h"
#include "shop/InAppProduct.h"

namespace InAppPurchase {

// One wish to buy something. The store sends its id back with the purchase.
struct PurchaseSession {
    std::string Id;
    std::shared_ptr<const InAppProduct> Product;
};

struct RequestProductsResult {
    bool Succeeded = false;
    std::string Error;
    std::vector<ProductStoreInfo> StoreProductsReceived;
};

// What the purchase engine asks of a store. All routines end, and leave a result.
class IStoreAdapter {
public:
    virtual ~IStoreAdapter() = default;

    // Raised for every purchase that the store reports as paid, including the one that a caller is waiting for.
    Event<const PurchaseEventData&> PurchaseSucceededEvent;
    // Raised for purchases that the player owns in the store, but that the game hasn't given yet. They are found with
    // each request for the products.
    Event<const PurchaseEventData&> unhandledPurchaseFound;

    virtual std::string AnalyticsId() const = 0;
    virtual Routine WaitForStoreInitialization(float maxWaitTime, EnumeratorResult<Result> result) = 0;
    virtual Routine RequestProducts(EnumeratorResult<RequestProductsResult> result) = 0;  // those of the configuration
    virtual Routine Purchase(PurchaseSession session, EnumeratorResult<PurchaseResult> result) = 0;
};

}  // namespace InAppPurchase
