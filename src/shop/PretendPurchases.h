// Where there is no store, in tests and when a screen is looked at by itself: it sells whatever the configuration has,
// and answers as it was told.
#pragma once

#include "shop/IPurchaseFlow.h"
#include "shop/purchase/Products.h"

namespace InAppPurchase {

class PretendPurchases final : public IStore,
                               public IPurchaseFlow,
                               public IPurchaseFlowFactory,
                               public std::enable_shared_from_this<PretendPurchases> {
public:
    std::shared_ptr<Products> products = std::make_shared<Products>();
    PurchaseStatus answer = PurchaseStatus::Succeeded;
    int framesToAnswer = 10;
    bool isInReach = true;
    std::vector<std::string> bought, sessions;  // the products it was asked to sell, and the purchase sessions

    explicit PretendPurchases(const IAPConfig& sold) { products->UpdateFromConfig(sold); }

    std::shared_ptr<IPurchaseFlow> CreatePurchaseFlow() override { return shared_from_this(); }
    Routine DoPurchase(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) override {
        return Purchase(std::move(product), result);
    }

    bool IsSessionActive() const override { return false; }
    std::shared_ptr<IUser> User() const override { return {}; }
    Routine Purchase(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) override {
        if (result.value.SessionId.empty()) result.value.SessionId = "session";
        bought.push_back(product->VantrelInfo.Identifier);
        sessions.push_back(result.value.SessionId);
        for (int i = 0; i < framesToAnswer; ++i) co_yield NextFrame{};
        result.value.Status = isInReach ? answer : PurchaseStatus::Failed;
        if (result.value.Status == PurchaseStatus::Succeeded) result.value.TransactionData.Id = "payment";
    }
    Routine UpdateStoreProducts(EnumeratorResult<Result> result) override {
        for (int i = 0; i < framesToAnswer; ++i) co_yield NextFrame{};
        result.value.Succeeded = isInReach;
        if (!isInReach) co_return;
        std::vector<ProductStoreInfo> sold;
        for (const auto& product : products->GetConfigDefinedProducts())
            sold.push_back({.ProductIdentifier = product->VantrelInfo.FullIdentifier(),
                            .FormattedPrice = "€ " + product->VantrelInfo.FormattedPrice.substr(1)});
        products->UpdateFromStoreInfo(sold);
    }
};

}  // namespace InAppPurchase
