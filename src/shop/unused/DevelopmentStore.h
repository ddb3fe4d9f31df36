#pragma once

#include "runtime/Random.h"
#include "shop/purchase/IAPLogger.h"
#include "shop/purchase/StoreAdapter.h"

namespace InAppPurchase {

// Only pretends to be a store: it sells every configured product, and each purchase ends as it was told before. With it
// the purchase engine can be tried by itself. The game uses a store that behaves like a real one, with all its ways to
// fail, even where nothing can be charged.
class DevelopmentStore final : public IStoreAdapter {
public:
    explicit DevelopmentStore(std::shared_ptr<const IProducts> products) : products(std::move(products)) {}

    void SetReturnPurchaseStatus(PurchaseStatus status) { returnStatus = status; }
    // Reports a payment for which nobody is waiting.
    void TriggerPurchaseSucceededEvent(const InAppProduct& product) {
        PurchaseSucceededEvent.Raise(
            {.ProductIdentifier = product.Identifier(), .SessionId = MakeGuid(), .Status = PurchaseStatus::Succeeded});
    }

    std::string AnalyticsId() const override { return "development"; }

    Routine WaitForStoreInitialization(float, EnumeratorResult<Result> result) override {
        result.value = {.Succeeded = true};
        co_yield NextFrame{};
    }

    Routine RequestProducts(EnumeratorResult<RequestProductsResult> result) override {
        result.value = {.Succeeded = true};
        for (const auto& product : products->GetConfigDefinedProducts()) {
            result.value.StoreProductsReceived.push_back({.ProductIdentifier = product->Identifier(),
                                                          .Title = product->Title(),
                                                          .Description = product->Description(),
                                                          .Price = fmt::format("{}", product->VantrelInfo.Price),
                                                          .CurrencyCode = product->VantrelInfo.CurrencyCode,
                                                          .FormattedPrice = product->FormattedPrice()});
        }
        co_yield NextFrame{};
    }

    Routine Purchase(PurchaseSession, EnumeratorResult<PurchaseResult> result) override {
        result.value = {.Status = returnStatus, .SessionId = MakeGuid()};
        IAPLogger::Log([&] { return "[Editor Purchase Request] with id: " + result.value.SessionId; });
        co_return;
    }

private:
    std::shared_ptr<const IProducts> products;
    PurchaseStatus returnStatus = PurchaseStatus::Succeeded;
};

}  // namespace InAppPurchase
