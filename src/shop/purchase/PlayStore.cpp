#include "shop/purchase/PlayStore.h"

#include <algorithm>

#include "engine/device/NativeAlert.h"
#include "platform/ActivityManager.h"
#include "runtime/Random.h"
#include "shop/purchase/IAPLogger.h"
#include "shop/purchase/Timeout.h"

namespace InAppPurchase {

namespace {

std::string_view NameOf(PurchaseState state) {
    switch (state) {
        case PurchaseState::Purchased:
            return "Purchased";
        case PurchaseState::Canceled:
            return "Canceled";
        case PurchaseState::Refunded:
            return "Refunded";
        case PurchaseState::Pending:
            return "Pending";
    }
    return "unknown";
}

TransactionData MakeTransactionData(const StorePurchase& purchase) {
    return {.Id = purchase.PurchaseToken,
            .Receipt = purchase.OriginalJson,
            .Signature = purchase.Signature,
            .OrderId = purchase.OrderId.empty() ? "SandboxOrder." + MakeGuid() : purchase.OrderId,
            .Info = Describe(purchase)};
}

PurchaseEventData MakeEventData(const StorePurchase& purchase) {
    return {purchase.ProductId, purchase.DeveloperPayload, MakeTransactionData(purchase), PurchaseStatus::Succeeded};
}

// The store writes its price as players read it, "1,99 €", and once more as a number.
ProductStoreInfo MakeStoreInfo(const StoreProduct& product) {
    return {.ProductIdentifier = product.ProductId,
            .Title = product.Title,
            .Description = product.Description,
            .Price = product.PriceInMicros > 0 ? fmt::format("{}", static_cast<double>(product.PriceInMicros) / 1e6)
                                               : product.Price,
            .CurrencySymbol = "",
            .CurrencyCode = product.PriceCurrencyCode,
            .FormattedPrice = product.FormattedPrice};
}

// Whether a purchase counts as paid. One without a token can't be used up or told from others, so it waits until the
// store reports it completely.
bool IsPaid(const StorePurchase& purchase) {
    return purchase.State == PurchaseState::Purchased && !purchase.PurchaseToken.empty();
}

PurchaseStatus StatusOf(const StorePurchase& purchase) {
    if (purchase.State == PurchaseState::Pending) return PurchaseStatus::Deferred;
    return IsPaid(purchase) ? PurchaseStatus::Succeeded : PurchaseStatus::Cancelled;
}

PurchaseStatus StatusOfError(std::string_view error) {
    for (const std::string_view cancelled : {"response: 1:User Canceled", "response: -1005:User cancelled"}) {
        if (error.contains(cancelled)) return PurchaseStatus::Cancelled;
    }
    return PurchaseStatus::Failed;
}

}  // namespace

std::string Describe(const StorePurchase& purchase) {
    return fmt::format("ProductID: {}, PurchaseStatus: {}, OrderID: {}", purchase.ProductId, NameOf(purchase.State),
                       purchase.OrderId);
}

PlayStore::PlayStore(std::shared_ptr<IGoogleIABWrapper> store, std::shared_ptr<IProducts> products,
                     std::shared_ptr<User> user, std::shared_ptr<PresentPlayer> player,
                     std::shared_ptr<ActivePurchases> activePurchases)
    : store(std::move(store)),
      products(std::move(products)),
      user(std::move(user)),
      player(std::move(player)),
      activePurchases(std::move(activePurchases)),
      queue(std::make_shared<ConsumableQueue>(this->store, this->user)) {
    billingSupported = this->store->billingSupported.Subscribe([this] { billing = {.Succeeded = true}; });
    billingNotSupported = this->store->billingNotSupported.Subscribe([this](const std::string& error) {
        IAPLogger::Warning([&] { return "the store can't sell: " + error; });
        billing = {.Succeeded = false, .Error = error};
    });
    purchaseSucceeded =
        this->store->purchaseSucceeded.Subscribe([this](const StorePurchase& purchase) { PurchaseReported(purchase); });
}

Routine PlayStore::WaitForStoreInitialization(float maxWaitTime, EnumeratorResult<Result> result) {
    const Timeout timeout(maxWaitTime);
    while (!billing && !timeout.TimedOut()) co_yield NextFrame{};
    result.value = billing.value_or(Result{});
}

Routine PlayStore::RequestProducts(EnumeratorResult<RequestProductsResult> result) {
    bool hasAnswered = false;
    const Subscription succeeded = store->queryInventorySucceeded.Subscribe(
        [&](const std::vector<StorePurchase>& purchases, const std::vector<StoreProduct>& sold) {
            IAPLogger::Log([&] { return fmt::format("{} products, {} owned", sold.size(), purchases.size()); });
            result.value = {.Succeeded = true};
            for (const StoreProduct& product : sold)
                result.value.StoreProductsReceived.push_back(MakeStoreInfo(product));
            hasAnswered = true;
            OwnedPurchasesFound(purchases);
        });
    const Subscription failed = store->queryInventoryFailed.Subscribe([&](const std::string& error) {
        IAPLogger::Warning([&] { return "the store doesn't tell its products: " + error; });
        result.value = {.Succeeded = false, .Error = error};
        hasAnswered = true;
    });
    result.value = {.Succeeded = false, .Error = "The store doesn't answer."};
    std::vector<std::string> identifiers;
    for (const auto& product : products->GetConfigDefinedProducts()) identifiers.push_back(product->Identifier());
    store->QueryInventory(std::move(identifiers));
    const Timeout timeout(MAX_WAIT_TIME);
    while (!hasAnswered && !timeout.TimedOut()) co_yield NextFrame{};
}

Routine PlayStore::Purchase(PurchaseSession session, EnumeratorResult<PurchaseResult> result) {
    queue->ProcessQueue();
    while (queue->IsProcessing()) co_yield NextFrame{};
    result.value = {.SessionId = session.Id};
    const std::string product = session.Product->Identifier();
    const Timeout timeout(MAX_WAIT_TIME);
    while (queue->FindUnclaimed(product) && player->IsAwaitingOtherDevices() && !timeout.TimedOut())
        co_yield NextFrame{};
    if (queue->FindUnclaimed(product)) {
        // The store doesn't sell a product again while an earlier purchase of it is waiting, because nobody knew what
        // to give for it. That one may have been given on another device since, or paid back, so the store is asked
        // first.
        const EnumeratorResult<RequestProductsResult> asked;
        co_yield RequestProducts(asked);
        const StorePurchase* paid = queue->FindUnclaimed(product);
        if (paid && !player->Owns(activePurchases->Find(product, paid->DeveloperPayload).Buyer)) {
            result.value.Error = "Somebody else has paid for it, and gets it first.";
            activePurchases->GiveUp(session.Id);
            co_return;
        }
        if (asked.value.Succeeded && paid) {
            result.value.Status = PurchaseStatus::Succeeded;
            result.value.TransactionData = MakeTransactionData(*paid);
            co_return;
        }
    }

    bool hasAnswered = false;
    const Subscription succeeded = store->purchaseSucceeded.Subscribe([&](const StorePurchase& purchase) {
        const std::string& token = purchase.PurchaseToken;
        if (hasAnswered || purchase.ProductId != product || token.empty() || user->HasGranted(token)) return;
        if (activePurchases->SessionOf(purchase) != session.Id) return;
        result.value.Status = StatusOf(purchase);
        if (IsPaid(purchase)) result.value.TransactionData = MakeTransactionData(purchase);
        hasAnswered = true;
    });
    const Subscription failed = store->purchaseFailed.Subscribe([&](const std::string& error, int) {
        if (hasAnswered) return;
        result.value.Status = StatusOfError(error);
        result.value.Error = error;
        hasAnswered = true;
        // What is owned already, or still to be paid, belongs to who asked for it before.
        if (error.contains("response: 7:")) activePurchases->GiveUp(session.Id);
    });
    // When the player is back in the game, this purchase doesn't wait any longer. If the store answers later, that
    // counts as a late purchase.
    const Subscription resumed = ActivityManager::onResumeNeverIgnoredEvent.Subscribe([&] {
        if (NativeAlert::IsShown()) return;  // the store is still asking the player
        if (!hasAnswered) result.value.Status = PurchaseStatus::Deferred;
        hasAnswered = true;
    });
    ActivityManager::PushIgnoreNextOnResumeEventIfNoNewIntent();
    store->PurchaseProduct(product, session.Id);
    while (!hasAnswered) co_yield NextFrame{};
}

void PlayStore::PurchaseReported(StorePurchase purchase) {
    IAPLogger::Log([&] { return "[IAPPlayStore::PurchaseSucceeded] " + Describe(purchase); });
    if (user->HasGranted(purchase.PurchaseToken)) return;  // stores repeat themselves
    purchase.DeveloperPayload = activePurchases->SessionOf(purchase);
    if (!IsPaid(purchase)) return;
    AddToQueue(purchase);
    if (!products->GetProductFromIdentifier(purchase.ProductId)) return;
    PurchaseSucceededEvent.Raise(MakeEventData(purchase));
}

void PlayStore::OwnedPurchasesFound(const std::vector<StorePurchase>& purchases) {
    queue->ForgetUnclaimed();
    for (StorePurchase purchase : purchases) {
        IAPLogger::Log([&] { return "owned: " + Describe(purchase); });
        const bool wasGiven = user->HasGranted(purchase.PurchaseToken);
        if (!wasGiven) purchase.DeveloperPayload = activePurchases->SessionOf(purchase);
        if (!IsPaid(purchase)) continue;
        AddToQueue(purchase);
        if (wasGiven)
            user->KeepRemembering(purchase.PurchaseToken);
        else
            unhandledPurchaseFound.Raise(MakeEventData(purchase));
    }
    queue->ProcessQueue();
}

// Adds a purchase that has to be used up. Products that aren't consumable are owned for good.
void PlayStore::AddToQueue(const StorePurchase& purchase) {
    const auto product = products->GetConfigDefinedProduct(purchase.ProductId);
    if (product && product->Consumable()) queue->Add(purchase);
}

}  // namespace InAppPurchase
