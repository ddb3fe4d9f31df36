#pragma once

#include "analytics/BasicEvent.h"

// What was in the bank when it was opened, and how much had room.
struct PiggyBankBasicEvent : BasicEvent {
    int Content = 0, Capacity = 0;

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>()
            .Parameter("Content", &PiggyBankBasicEvent::Content, requiredParameter)
            .Parameter("Capacity", &PiggyBankBasicEvent::Capacity, requiredParameter);
    }
};
struct PiggyBankContentClaimedEvent : PiggyBankBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<PiggyBankBasicEvent>().With(AnalyticsEvent{"piggyBankContentClaimed"});
    }
};
struct PiggyBankContentPurchasedEvent : PiggyBankBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<PiggyBankBasicEvent>().With(AnalyticsEvent{"piggyBankContentPurchased"});
    }
};
