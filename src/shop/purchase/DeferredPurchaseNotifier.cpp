#include "shop/purchase/DeferredPurchaseNotifier.h"

#include <algorithm>

#include "base/Log.h"
#include "platform/L.h"
#include "shop/purchase/IAPLogger.h"

namespace InAppPurchase {

std::vector<CompletedDeferredPurchase> PersistedCompletedDeferredPurchases::GetCompletedDeferredPurchases() const {
    std::vector<CompletedDeferredPurchase> purchases;
    for (const auto& [product, purchase] : completed.CompletedPurchases) {
        if (player->Owns(purchase.Receiver)) purchases.push_back(purchase);
    }
    return purchases;
}

void PersistedCompletedDeferredPurchases::SaveCompletedPurchase(const IDeferredPurchaseObserver& observer,
                                                                const PurchaseEventData& purchase) {
    auto info = observer.GetCompletedPurchaseInfo(purchase);
    if (!info) return;
    if (info->Title.empty()) info->Title = L::Get("Purchase succeeded");
    info->Receiver = player->Mark();
    completed.CompletedPurchases[info->IAPIdentifier + info->Receiver] = *info;
    storage.Save(completed);
}

void PersistedCompletedDeferredPurchases::DeleteCompletedDeferredPurchase(const CompletedDeferredPurchase& purchase) {
    if (completed.CompletedPurchases.erase(purchase.IAPIdentifier + purchase.Receiver) > 0) storage.Save(completed);
}

DeferredPurchaseNotifier::DeferredPurchaseNotifier(
    IStoreAdapter& store, IApplicationLifeCycleEvents& lifeCycle, std::shared_ptr<User> user,
    std::shared_ptr<PresentPlayer> present, std::shared_ptr<ActivePurchases> activePurchases,
    std::shared_ptr<IPersistedCompletedDeferredPurchases> completedPurchases,
    std::shared_ptr<PurchaseReports> analytics)
    : user(std::move(user)),
      player(std::move(present)),
      activePurchases(std::move(activePurchases)),
      completedPurchases(std::move(completedPurchases)),
      analytics(std::move(analytics)) {
    // The store also reports purchases while it does other things. These count only if this game has asked for them.
    // Its list of everything that the player owns always counts.
    purchaseSucceeded = store.PurchaseSucceededEvent.Subscribe([this](const PurchaseEventData& purchase) {
        if (this->activePurchases->HasActivePurchase(purchase.ProductIdentifier)) PurchaseSucceeded(purchase);
    });
    unhandledPurchaseFound = store.unhandledPurchaseFound.Subscribe(
        [this](const PurchaseEventData& purchase) { PurchaseSucceeded(purchase); });
    otherDevicesAsked = player->OtherDevicesAsked().Subscribe([this] {
        this->activePurchases->Adopt(*player);
        DeliverAll();
    });
    bootCompleted = lifeCycle.bootCompleted.Subscribe([this] { BootCompleted(); });
}

void DeferredPurchaseNotifier::Register(std::shared_ptr<IDeferredPurchaseObserver> observer) {
    if (std::ranges::find(observers, observer) == observers.end()) observers.push_back(std::move(observer));
}

void DeferredPurchaseNotifier::PurchaseSucceeded(const PurchaseEventData& purchase) {
    // The store reports a purchase again as long as it waits here.
    const auto isWaiting = [&](const auto& known) { return known.TransactionData.Id == purchase.TransactionData.Id; };
    if (user->HasGranted(purchase.TransactionData.Id) || std::ranges::any_of(unprocessedPurchases, isWaiting)) return;
    analytics->LogUnvalidatedPurchase(purchase);
    unprocessedPurchases.push_back(purchase);
    DeliverAll();
}

void DeferredPurchaseNotifier::BootCompleted() {
    hasBooted = true;
    if (observers.empty()) IAPLogger::Error([] { return "nobody is registered who could give what was bought"; });
    DeliverAll();
}

void DeferredPurchaseNotifier::Release() {
    isHeld = false;
    DeliverAll();
}

void DeferredPurchaseNotifier::DeliverAll() {
    if (!hasBooted || isHeld || player->IsAwaitingOtherDevices()) return;
    for (PurchaseEventData& purchase : std::exchange(unprocessedPurchases, {})) {
        const ActivePurchase asked = activePurchases->Find(purchase.ProductIdentifier, purchase.SessionId);
        purchase.Buyer = asked.Buyer;
        purchase.Item = asked.Item;
        // What nobody has asked for here is for who plays. It waits for his own game.
        if (purchase.Buyer.empty() && player->IsBeingReplaced())
            unprocessedPurchases.push_back(std::move(purchase));
        else
            Deliver(purchase);
    }
}

void DeferredPurchaseNotifier::Deliver(const PurchaseEventData& purchase) {
    // The goods were given already, by the purchase itself or on another device.
    if (user->HasGranted(purchase.TransactionData.Id)) return;
    // All observers are asked before any of them gives something, because that could change the answers of the others.
    auto givers = observers;
    std::erase_if(givers, [&](const auto& observer) { return !observer->IsPurchaseRelevantForObserver(purchase); });
    for (const auto& observer : givers) {
        completedPurchases->SaveCompletedPurchase(*observer, purchase);
        try {
            observer->GivePurchaseRewards(purchase);
        } catch (const std::exception& error) {
            // A listener may have failed after the goods were given; they must not be given again at each start.
            Log::Error("a late purchase was given, but: {}", error.what());
        }
    }
    if (!givers.empty()) {
        activePurchases->Remove(purchase.ProductIdentifier, purchase.TransactionData.Id);
        user->RememberGranted(purchase.TransactionData.Id, player->Owns(purchase.Buyer));
    }
    analytics->LogDeferredPurchase(purchase, static_cast<int>(givers.size()));
}

}  // namespace InAppPurchase
