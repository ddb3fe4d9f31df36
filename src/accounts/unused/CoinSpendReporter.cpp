#include "accounts/unused/CoinSpendReporter.h"

CoinSpendReporter::CoinSpendReporter(std::shared_ptr<IInventoryManager> inventory,
                                     std::shared_ptr<ISocialNetwork> network) {
    spent = inventory->inventoryChanged.Subscribe([&store = *inventory, network](const ItemChangeInfo& change) {
        constexpr int muchSpent = 30;
        if (change.Item != InventoryItem::Coin || change.ChangeByAmount >= 0 || !change.ProductOrCause) return;
        const int coins = -change.ChangeByAmount;
        network->LogEvent(
            "fb_mobile_spent_credits",
            JsonTable{{"valueToSum", coins}, {"fb_content_type", "Coins"}, {"fb_content_id", *change.ProductOrCause}});
        if (coins < muchSpent) return;
        network->LogEvent("fb_major_coin_spend", {});
        if (store.Coins() < muchSpent) network->LogEvent("fb_major_coin_spend_nsf_remaining", {});
    });
}
