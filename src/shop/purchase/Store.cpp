#include "shop/purchase/Store.h"

#include "runtime/FiberCtrl.h"
#include "runtime/Random.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/purchase/Timeout.h"

namespace InAppPurchase {

PurchaseResult AnotherPurchaseInProgress() {
    return {.Status = PurchaseStatus::AnotherPurchaseInProgress, .Error = "In App Purchase already in progress."};
}

Routine Store::Purchase(std::shared_ptr<const InAppProduct> product, EnumeratorResult<PurchaseResult> result) {
    if (session) {
        result.value = AnotherPurchaseInProgress();
        co_return;
    }
    session = {result.value.SessionId.empty() ? MakeGuid() : result.value.SessionId, product};
    co_yield OnExit{[this] { CloseSession(); }};
    analytics->LogPurchaseStarted(session->Id, *product);
    const std::optional<ShopItem> item = result.value.Item;
    result.value = {.SessionId = session->Id};
    const EnumeratorResult<Result> prepared;
    co_yield Prepare(prepared);
    if (!prepared.value.Succeeded) {
        result.value.Error = prepared.value.Error;
        Report(result);
        co_return;
    }

    const std::string identifier = product->Identifier();
    activePurchases->Add({identifier, session->Id, player->Mark(), item});
    // Also saves what the caller has noted, because the game may end while the store is open.
    VantrelPlayerPrefs::Save();
    deferredPurchases->Hold();
    co_yield store->Purchase(*session, result);
    co_yield NextFrame{};
    Report(result);

    // From here to the end of the caller's step nothing waits, so a file contains all of these changes or none.
    const PurchaseResult& bought = result.value;
    if (bought.Status == PurchaseStatus::Succeeded) activePurchases->Remove(identifier, bought.TransactionData.Id);
    // Otherwise it may still be paid.
    if (bought.Status == PurchaseStatus::Cancelled) activePurchases->GiveUp(session->Id);
    if (bought.Status != PurchaseStatus::Succeeded) {
        // The player may own the product all the same, because the store's answer can get lost, and because it refuses
        // to sell what is paid already. So the store is asked what he owns.
        if (bought.Status != PurchaseStatus::Cancelled) FiberCtrl::Pool().Run(UpdateStoreProducts({}));
        co_return;
    }
    // Remembered before the event is raised. If a listener fails, the caller still gives the goods, and nobody else
    // does so.
    user->RememberGranted(bought.TransactionData.Id);
    PurchaseSucceededEvent.Raise({identifier, product->VantrelInfo.Price, bought.SessionId});
}

Routine Store::Prepare(EnumeratorResult<Result> result) {
    co_yield store->WaitForStoreInitialization(MAX_WAIT_TIME, result);
    if (result.value.Succeeded) co_yield productUpdater->EnsureStoreProductsIsReceived(MAX_WAIT_TIME, result);
    // What he buys now would go into the game of the player before him.
    if (player->IsBeingReplaced())
        result.value = {.Succeeded = false, .Error = "The player's own game isn't here yet."};
}

// Called in any case, even if the caller's fiber was ended. Purchases that the store has reported meanwhile are then
// handled as late ones.
void Store::CloseSession() {
    deferredPurchases->Release();
    session.reset();
}

void Store::Report(const PurchaseResult& result) const {
    const InAppProduct& product = *session->Product;
    switch (result.Status) {
        case PurchaseStatus::Succeeded:
            return analytics->LogPurchaseSucceeded(result.SessionId, product, result.TransactionData.Id);
        case PurchaseStatus::Cancelled:
            return analytics->LogPurchaseCancelled(result.SessionId, product, result.Error);
        case PurchaseStatus::Failed:
            return analytics->LogPurchaseFailed(result.SessionId, product, result.Error);
        default:
            return;
    }
}

}  // namespace InAppPurchase
