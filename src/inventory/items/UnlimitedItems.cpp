#include "inventory/items/UnlimitedItems.h"

#include "inventory/IInventoryManager.h"
#include "inventory/items/Amounts.h"
#include "inventory/items/InventoryEvents.h"

namespace {

std::string ExpiryOf(InventoryItem plainItem) { return plainItem.Text() + "_TimeStamp"; }

}  // namespace

UnlimitedItems::UnlimitedItems(std::shared_ptr<IInventoryManager> givenInventory,
                               std::shared_ptr<ITimeTracker> givenTimeTracker,
                               std::shared_ptr<UnlimitedItemsProvider> provider, std::shared_ptr<IAnalytics> analytics)
    : inventory(std::move(givenInventory)),
      timeTracker(std::move(givenTimeTracker)),
      provider(std::move(provider)),
      analytics(std::move(analytics)),
      changes(inventory->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) { ItemChanged(change); })),
      expiries(timeTracker->timerExpired.Subscribe([this](const ITimer& timer) { TimerExpired(timer); })) {
    // A new player may begin with unlimited items, which were added before anybody could listen.
    for (const auto& [unlimited, plain] : this->provider->GetItems())
        ItemChanged({unlimited, inventory->GetAmount(unlimited)});
}

int UnlimitedItems::GetTimeLeftInSeconds(InventoryItem item) const {
    const auto timer = timeTracker->GetTimer(ExpiryOf(item));
    return timer ? timer->GetTimeLeftInSeconds() : 0;
}

void UnlimitedItems::ItemChanged(const ItemChangeInfo& change) {
    if (change.ChangeByAmount <= 0 || !IsUnlimitedType(change.Item)) return;
    const InventoryItem plain = GetCorrespondingNonUnlimitedItem(change.Item);
    const int left = GetTimeLeftInSeconds(plain), total = AddAmounts(left, change.ChangeByAmount);
    timeTracker->AddTimer(ExpiryOf(plain), total);

    UnlimitedItemActivatedEvent event;
    event.itemType = change.Item.Text();
    event.timeUnlimited = change.ChangeByAmount;
    event.currentlyActive = left > 0;
    event.totalTimeUnlimited = total;
    event.shopItemProduct = change.ProductOrCause.value_or("");
    analytics->LogEvent(std::move(event));

    unlimitedItemActivated.Raise(change.Item);
    inventory->Consume(change.Item, change.ChangeByAmount, change.ProductOrCause);
}

void UnlimitedItems::TimerExpired(const ITimer& timer) {
    for (const auto& [unlimited, plain] : provider->GetItems()) {
        if (ExpiryOf(plain) == timer.GetIdentifier()) timeExpired.Raise(unlimited);
    }
}
