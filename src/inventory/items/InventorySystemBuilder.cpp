#include "inventory/InventorySystemBuilder.h"

#include "boot/BuilderOf.h"
#include "inventory/InventoryManager.h"
#include "inventory/items/InventoryEvents.h"
#include "inventory/items/UnlimitedItems.h"

namespace {

template <class E>
void Log(IAnalytics& analytics, const IInventoryManager& inventory, const ItemChangeInfo& change) {
    E event;
    event.totalAmount = inventory.GetAmount(change.Item);
    event.shopItemProduct = *change.ProductOrCause;
    if constexpr (requires { event.itemType; }) event.itemType = change.Item.Text();
    if constexpr (requires { event.amountReceived; }) {
        event.amountReceived = change.ChangeByAmount;
        event.transactionId = change.TransactionId;
        event.purchaseSessionId = change.PurchaseSessionId;
    } else {
        event.amountUsed = -change.ChangeByAmount;
    }
    analytics.LogEvent(std::move(event));
}

void LogChange(IAnalytics& analytics, IExternalAnalytics& externalAnalytics, const IInventoryManager& inventory,
               const ItemChangeInfo& change) {
    if (!change.ProductOrCause || change.ChangeByAmount == 0) return;
    const bool isCoin = change.Item == InventoryItem::Coin, isSpent = change.ChangeByAmount < 0;
    const auto log = isCoin    ? isSpent ? &Log<CoinsUsedEvent> : &Log<CoinsReceivedEvent>
                        : isSpent ? &Log<ItemsUsedEvent>
                               : &Log<ItemsReceivedEvent>;
    log(analytics, inventory, change);
    if (isCoin && isSpent) externalAnalytics.Track("coins_used", change.ChangeByAmount);
}

}  // namespace

InventorySystem InventorySystemBuilder::Build() {
    const auto& [settings, analytics, externalAnalytics, context, timeTracker, provider] = needed;
    const auto inventory = std::make_shared<InventoryManager>(settings);
    // Analytics lives longer than the inventory, which holds it.
    analytics->RegisterDecorator<BasicEvent>([owned = std::weak_ptr(inventory)](BasicEvent& event) {
        if (const auto present = owned.lock()) event.userLives = present->Lives();
    });
    analytics->RegisterDecorator<BasicItemsChangedEvent>(
        [context](BasicItemsChangedEvent& event) { event.masterFlow = context->CreateContextString(); });
    // Analytics subscribes first, so it hears of a change before listeners that change amounts themselves.
    inventory->inventoryChanged.SubscribeForever(
        [analytics, externalAnalytics, &inventory = *inventory](const ItemChangeInfo& change) {
            LogChange(*analytics, *externalAnalytics, inventory, change);
        });
    return {inventory, std::make_shared<UnlimitedItems>(inventory, timeTracker, provider, analytics)};
}
template BuilderInfo BuilderOf<InventorySystemBuilder>();
