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

    // Every purchase that the store reports as paid, also the one that somebody waits for.
    Event<const PurchaseEventData&> PurchaseSucceededEvent;
    // What the player owns there although the game hasn't given it yet: found with each request of the products.
    Event<const PurchaseEventData&> unhandledPurchaseFound;

    virtual std::string AnalyticsId() const = 0;
    virtual Routine WaitForStoreInitialization(float maxWaitTime, EnumeratorResult<Result> result) = 0;
    virtual Routine RequestProducts(EnumeratorResult<RequestProductsResult> result) = 0;  // those of the configuration
    virtual Routine Purchase(PurchaseSession session, EnumeratorResult<PurchaseResult> result) = 0;
};

}  // namespace InAppPurchase
