#include "shop/purchase/ConsumableQueue.h"

#include <algorithm>

#include "runtime/FiberCtrl.h"
#include "runtime/VantrelPlayerPrefs.h"
#include "shop/purchase/IAPLogger.h"
#include "shop/purchase/Timeout.h"

namespace InAppPurchase {

ConsumableQueue::ConsumableQueue(std::shared_ptr<IGoogleIABWrapper> store, std::shared_ptr<User> user)
    : store(std::move(store)), user(std::move(user)) {
    granted = this->user->purchaseWasGranted.Subscribe([this] { ProcessQueue(); });
}

void ConsumableQueue::Add(StorePurchase purchase) {
    if (user->HasGranted(purchase.PurchaseToken) && FindUnclaimed(purchase.ProductId)) return;
    std::erase_if(consumables, [&](const Consumable& older) { return older.purchase.ProductId == purchase.ProductId; });
    consumables.push_back({std::move(purchase)});
}

const StorePurchase* ConsumableQueue::FindUnclaimed(std::string_view productId) const {
    for (const auto& [purchase, attempts] : consumables) {
        if (purchase.ProductId == productId && !user->HasGranted(purchase.PurchaseToken)) return &purchase;
    }
    return nullptr;
}

void ConsumableQueue::ForgetUnclaimed() {
    std::erase_if(consumables,
                  [this](const Consumable& known) { return !user->HasGranted(known.purchase.PurchaseToken); });
}

void ConsumableQueue::ProcessQueue() {
    if (!isProcessing && FindNext() != consumables.end()) FiberCtrl::Pool().Run(Process(), true);
}

Routine ConsumableQueue::Process() {
    isProcessing = true;
    co_yield OnExit{[this] { isProcessing = false; }};
    for (;;) {
        // The caller has just remembered the purchase, and gives the goods before this frame ends.
        co_yield NextFrame{};
        const auto next = FindNext();
        if (next == consumables.end()) co_return;
        VantrelPlayerPrefs::Save();
        if (!VantrelPlayerPrefs::CanSave()) co_return;  // not consumed, so the store reports it again at the next start
        const std::string token = next->purchase.PurchaseToken;
        const EnumeratorResult<bool> isConsumed;
        co_yield Consume(token, isConsumed);
        const auto tried = Find(token);
        if (tried == consumables.end()) continue;  // the store has sold the product again meanwhile
        if (!isConsumed) {
            std::iter_swap(tried, consumables.end() - 1);
            co_return;
        }
        consumables.erase(tried);
    }
}

Routine ConsumableQueue::Consume(std::string purchaseToken, EnumeratorResult<bool> isConsumed) {
    bool hasAnswered = false;
    const Subscription succeeded = store->consumePurchaseSucceeded.Subscribe([&](const StorePurchase& purchase) {
        if (purchase.PurchaseToken == purchaseToken) hasAnswered = isConsumed.value = true;
    });
    const Subscription failed = store->consumePurchaseFailed.Subscribe([&](const std::string& error) {
        IAPLogger::Warning([&] { return fmt::format("the store didn't consume a purchase: {}", error); });
        hasAnswered = true;
    });
    const Timeout timeout(MAX_WAIT_TIME);
    while (!isConsumed && !timeout.TimedOut()) {
        const auto tried = Find(purchaseToken);
        if (tried == consumables.end() || tried->attempts == 0) co_return;
        --tried->attempts;
        IAPLogger::Log([&] { return "consuming " + Describe(tried->purchase); });
        hasAnswered = false;
        store->ConsumeProduct(tried->purchase.ProductId);
        while (!hasAnswered && !timeout.TimedOut()) co_yield NextFrame{};
    }
}

ConsumableQueue::Iterator ConsumableQueue::Find(const std::string& purchaseToken) {
    return std::ranges::find_if(consumables,
                                [&](const Consumable& known) { return known.purchase.PurchaseToken == purchaseToken; });
}

ConsumableQueue::Iterator ConsumableQueue::FindNext() {
    return std::ranges::find_if(consumables, [this](const Consumable& consumable) {
        return consumable.attempts > 0 && user->HasGranted(consumable.purchase.PurchaseToken);
    });
}

}  // namespace InAppPurchase
