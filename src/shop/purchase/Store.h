#pragma once

#include "shop/purchase/DeferredPurchaseNotifier.h"
#include "shop/purchase/ProductUpdater.h"

namespace InAppPurchase {

// Buys one product at a time.
class Store final : public IStore, public std::enable_shared_from_this<Store> {
public:
    Store(std::shared_ptr<IStoreAdapter> store, std::shared_ptr<ProductUpdater> productUpdater,
          std::shared_ptr<InAppPurchase::User> user, std::shared_ptr<PresentPlayer> player,
          std::shared_ptr<ActivePurchases> activePurchases, std::shared_ptr<DeferredPurchaseNotifier> deferredPurchases,
          std::shared_ptr<PurchaseReports> analytics)
        : store(std::move(store)),
          productUpdater(std::move(productUpdater)),
          user(std::move(user)),
          player(std::move(player)),
          activePurchases(std::move(activePurchases)),
          deferredPurchases(std::move(deferredPurchases)),
          analytics(std::move(analytics)) {}

    bool IsSessionActive() const override { return session.has_value(); }
    std::shared_ptr<IUser> User() const override { return user; }
    Routine Purchase(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) override;
    Routine UpdateStoreProducts(EnumeratorResult<Result> result) override {
        return productUpdater->UpdateStoreProducts(result);
    }

private:
    Routine Prepare(EnumeratorResult<Result> result);
    void CloseSession();
    void Report(const PurchaseResult& result) const;

    std::shared_ptr<IStoreAdapter> store;
    std::shared_ptr<ProductUpdater> productUpdater;
    std::shared_ptr<InAppPurchase::User> user;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<ActivePurchases> activePurchases;
    std::shared_ptr<DeferredPurchaseNotifier> deferredPurchases;
    std::shared_ptr<PurchaseReports> analytics;
    std::optional<PurchaseSession> session;
};

// The result for a purchase that is refused because another one is running.
PurchaseResult AnotherPurchaseInProgress();

}  // namespace InAppPurchase
