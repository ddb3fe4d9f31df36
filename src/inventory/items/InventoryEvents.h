// What analytics hears of the inventory.
#pragma once

#include <optional>
#include <string>

#include "analytics/BasicEvent.h"

struct BasicItemsChangedEvent : BasicEvent {
    std::optional<std::string> masterFlow;  // the part of the game, which a decorator fills in
    int totalAmount = 0;                    // after the change
    std::string shopItemProduct;            // the cause

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .Parameter("MasterFlow", &BasicItemsChangedEvent::masterFlow, requiredParameter)
            .Parameter("TotalAmount", &BasicItemsChangedEvent::totalAmount);
        type.Parameter("ShopItemProduct", &BasicItemsChangedEvent::shopItemProduct);
    }
};

struct CoinsReceivedEvent : BasicItemsChangedEvent {
    int amountReceived = 0;
    std::optional<std::string> transactionId, purchaseSessionId;

    static void Describe(auto& type) {
        type.template Extends<BasicItemsChangedEvent>().With(AnalyticsEvent{"coinsReceived"});
        type.Parameter("AmountReceived", &CoinsReceivedEvent::amountReceived)
            .Parameter("TransactionId", &CoinsReceivedEvent::transactionId);
        type.Parameter("PurchaseSessionId", &CoinsReceivedEvent::purchaseSessionId);
    }
};

struct CoinsUsedEvent : BasicItemsChangedEvent {
    int amountUsed = 0;

    static void Describe(auto& type) {
        type.template Extends<BasicItemsChangedEvent>().With(AnalyticsEvent{"coinsUsed"});
        type.Parameter("AmountUsed", &CoinsUsedEvent::amountUsed);
    }
};

struct ItemsChangedEvent : BasicItemsChangedEvent {
    std::string itemType;

    static void Describe(auto& type) {
        type.template Extends<BasicItemsChangedEvent>().Parameter("ItemType", &ItemsChangedEvent::itemType);
    }
};

struct ItemsReceivedEvent : ItemsChangedEvent {
    int amountReceived = 0;
    std::optional<std::string> transactionId, purchaseSessionId;

    static void Describe(auto& type) {
        type.template Extends<ItemsChangedEvent>().With(AnalyticsEvent{"itemsReceived"});
        type.Parameter("AmountReceived", &ItemsReceivedEvent::amountReceived)
            .Parameter("TransactionId", &ItemsReceivedEvent::transactionId);
        type.Parameter("PurchaseSessionId", &ItemsReceivedEvent::purchaseSessionId);
    }
};

struct ItemsUsedEvent : ItemsChangedEvent {
    int amountUsed = 0;

    static void Describe(auto& type) {
        type.template Extends<ItemsChangedEvent>().With(AnalyticsEvent{"itemsUsed"});
        type.Parameter("AmountUsed", &ItemsUsedEvent::amountUsed);
    }
};

struct UnlimitedItemActivatedEvent : BasicEvent {
    std::string itemType;
    int timeUnlimited = 0;         // seconds that were added
    bool currentlyActive = false;  // whether there were some left
    int totalTimeUnlimited = 0;
    std::string shopItemProduct;

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"unlimitedItemActivated"});
        type.Parameter("ItemType", &UnlimitedItemActivatedEvent::itemType)
            .Parameter("TimeUnlimited", &UnlimitedItemActivatedEvent::timeUnlimited);
        type.Parameter("CurrentlyActive", &UnlimitedItemActivatedEvent::currentlyActive)
            .Parameter("TotalTimeUnlimited", &UnlimitedItemActivatedEvent::totalTimeUnlimited);
        type.Parameter("ShopItemProduct", &UnlimitedItemActivatedEvent::shopItemProduct);
    }
};
