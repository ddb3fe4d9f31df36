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
    result.value = {.SessionId = session->Id};
    const EnumeratorResult<Result> prepared;
    co_yield Prepare(prepared);
    if (!prepared.value.Succeeded) {
        result.value.Error = prepared.value.Error;
        Report(result);
        co_return;
    }

    const std::string identifier = product->Identifier();
    activePurchases->Add({identifier, session->Id, player->Id()});
    VantrelPlayerPrefs::Save();  // also what the caller has noted down: the game may end while the store sells
    deferredPurchases->Hold();
    co_yield store->Purchase(*session, result);
    co_yield NextFrame{};
    Report(result);

    // From here to the end of the caller's own step nothing waits, so a file has all of it or nothing.
    const PurchaseResult& bought = result.value;
    if (bought.Status == PurchaseStatus::Succeeded) activePurchases->Remove(identifier);
    if (bought.Status == PurchaseStatus::Cancelled) activePurchases->GiveUp(session->Id);  // else it may be paid yet
    if (bought.Status != PurchaseStatus::Succeeded) {
        // It may be owned all the same: the store can have lost its answer, or refuse to sell what is paid already.
        if (bought.Status != PurchaseStatus::Cancelled) FiberCtrl::Pool().Run(UpdateStoreProducts({}));
        co_return;
    }
    // Before others hear of it: should one of them fail, the caller still gives the goods, and nobody else may.
    user->RememberGranted(bought.TransactionData.Id);
    PurchaseSucceededEvent.Raise({identifier, product->VantrelInfo.Price, bought.SessionId});
}

Routine Store::Prepare(EnumeratorResult<Result> result) {
    co_yield store->WaitForStoreInitialization(MAX_WAIT_TIME, result);
    if (result.value.Succeeded) co_yield productUpdater->EnsureStoreProductsIsReceived(MAX_WAIT_TIME, result);
}

// Also when the caller's fiber was ended: what the store has reported meanwhile then finds its way alone.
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
