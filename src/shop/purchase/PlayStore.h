#pragma once

#include "cloud/sync/PresentPlayer.h"
#include "shop/purchase/ActivePurchases.h"
#include "shop/purchase/ConsumableQueue.h"
#include "shop/purchase/StoreAdapter.h"

namespace InAppPurchase {

// The device's store, as the purchase engine wants it.
class PlayStore final : public IStoreAdapter, public std::enable_shared_from_this<PlayStore> {
public:
    PlayStore(std::shared_ptr<IGoogleIABWrapper> store, std::shared_ptr<IProducts> products, std::shared_ptr<User> user,
              std::shared_ptr<PresentPlayer> player, std::shared_ptr<ActivePurchases> activePurchases);
    void Initialize(std::string publicKey) { store->Init(std::move(publicKey)); }

    std::string AnalyticsId() const override { return "google"; }
    Routine WaitForStoreInitialization(float maxWaitTime, EnumeratorResult<Result> result) override;
    Routine RequestProducts(EnumeratorResult<RequestProductsResult> result) override;
    Routine Purchase(PurchaseSession session, EnumeratorResult<PurchaseResult> result) override;

private:
    void PurchaseReported(StorePurchase purchase);
    void OwnedPurchasesFound(const std::vector<StorePurchase>& purchases);
    void AddToQueue(const StorePurchase& purchase);

    std::shared_ptr<IGoogleIABWrapper> store;
    std::shared_ptr<IProducts> products;
    std::shared_ptr<User> user;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<ActivePurchases> activePurchases;
    std::shared_ptr<ConsumableQueue> queue;
    std::optional<Result> billing;  // whether it can sell, once it has said so
    Subscription billingSupported, billingNotSupported, purchaseSucceeded;
};

}  // namespace InAppPurchase
