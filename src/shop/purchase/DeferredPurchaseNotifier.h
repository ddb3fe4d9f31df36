#pragma once

#include "boot/ApplicationLifeCycleEvents.h"
#include "cloud/sync/PresentPlayer.h"
#include "runtime/LocalStorage.h"
#include "shop/purchase/ActivePurchases.h"
#include "shop/purchase/PurchaseReports.h"
#include "shop/purchase/StoreAdapter.h"
#include "shop/purchase/User.h"

namespace InAppPurchase {

struct CompletedDeferredPurchases {
    std::map<std::string, CompletedDeferredPurchase> CompletedPurchases;  // by product and receiver

    static void Describe(auto& type) {
        type.Json("CompletedPurchases", &CompletedDeferredPurchases::CompletedPurchases);
    }
};

class PersistedCompletedDeferredPurchases final : public IPersistedCompletedDeferredPurchases {
public:
    explicit PersistedCompletedDeferredPurchases(std::shared_ptr<PresentPlayer> player) : player(std::move(player)) {}
    std::vector<CompletedDeferredPurchase> GetCompletedDeferredPurchases() const override;
    void SaveCompletedPurchase(const IDeferredPurchaseObserver& observer, const PurchaseEventData& purchase) override;
    void DeleteCompletedDeferredPurchase(const CompletedDeferredPurchase& purchase) override;

private:
    std::shared_ptr<PresentPlayer> player;
    LocalStorageJSONObject<CompletedDeferredPurchases> storage{
        "VantrelModules.InAppPurchase.CompletedDeferredPurchases", "CompletedDeferredPurchase"};
    CompletedDeferredPurchases completed = storage.Load();
};

// Takes every purchase that the store reports, and hands out those that nobody waits for.
class DeferredPurchaseNotifier final : public IDeferredPurchaseNotifier {
public:
    DeferredPurchaseNotifier(IStoreAdapter& store, IApplicationLifeCycleEvents& lifeCycle, std::shared_ptr<User> user,
                             std::shared_ptr<PresentPlayer> player, std::shared_ptr<ActivePurchases> activePurchases,
                             std::shared_ptr<IPersistedCompletedDeferredPurchases> completedPurchases,
                             std::shared_ptr<PurchaseReports> analytics);

    void Register(std::shared_ptr<IDeferredPurchaseObserver> observer) override;

    // Keeps reports while the store is asked to sell something, since they may be the answer to that.
    void Hold() { isHeld = true; }
    void Release();

private:
    void PurchaseSucceeded(const PurchaseEventData& purchase);
    void BootCompleted();
    void DeliverAll();
    void Deliver(const PurchaseEventData& purchase);

    std::shared_ptr<User> user;
    std::shared_ptr<PresentPlayer> player;
    std::shared_ptr<ActivePurchases> activePurchases;
    std::shared_ptr<IPersistedCompletedDeferredPurchases> completedPurchases;
    std::shared_ptr<PurchaseReports> analytics;
    std::vector<std::shared_ptr<IDeferredPurchaseObserver>> observers;
    std::vector<PurchaseEventData> unprocessedPurchases;  // in the order in which they came
    bool hasBooted = false, isHeld = false;
    Subscription purchaseSucceeded, unhandledPurchaseFound, bootCompleted, otherDevicesAsked;
};

}  // namespace InAppPurchase
