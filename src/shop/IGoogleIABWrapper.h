#pragma once

#include <string>
#include <vector>

#include "base/Event.h"

namespace InAppPurchase {

// Pending: to be paid in cash, for example, or to be allowed by a parent. It is reported again once it is paid.
enum class PurchaseState : int { Purchased = 0, Canceled = 1, Refunded = 2, Pending = 4 };

// A purchase as the store reports it. Token, signature and receipt stand for the money: they never go into a log.
struct StorePurchase {
    std::string PackageName, OrderId, ProductId;
    std::string DeveloperPayload;  // what came with the request; some stores don't return it
    std::string Type;
    std::int64_t PurchaseTime = 0;  // milliseconds since 1970
    PurchaseState State = PurchaseState::Purchased;
    std::string PurchaseToken, Signature;
    std::string OriginalJson;  // the receipt
};

struct StoreProduct {
    std::string Title, Price, Type, Description, ProductId, PriceCurrencyCode;
    std::int64_t PriceInMicros = 0;
    std::string FormattedPrice, SubscriptionPeriod;
};

// The store of the device. All answers are events that come in a later frame, on the main thread, to everybody: who
// waits for one looks whether it is his. A purchase is owned until it is consumed, across restarts and installations,
// and what is owned can't be bought again. When the store's own screen has closed, the application resumes, as a rule
// after the answer.
class IGoogleIABWrapper {
public:
    virtual ~IGoogleIABWrapper() = default;
    Event<> billingSupported;
    Event<const std::string&> billingNotSupported, queryInventoryFailed, consumePurchaseFailed;
    Event<const std::vector<StorePurchase>&, const std::vector<StoreProduct>&> queryInventorySucceeded;  // owned, sold
    Event<const StorePurchase&> purchaseSucceeded, consumePurchaseSucceeded;
    Event<const std::string&, int> purchaseFailed;  // with the store's number for the reason

    virtual bool ChargesNothing() const { return false; }  // whether this store only pretends to sell
    virtual void Init(std::string publicKey) = 0;
    virtual void QueryInventory(std::vector<std::string> productIds) = 0;
    virtual void PurchaseProduct(std::string productId, std::string developerPayload) = 0;
    virtual void ConsumeProduct(std::string productId) = 0;
};

}  // namespace InAppPurchase
