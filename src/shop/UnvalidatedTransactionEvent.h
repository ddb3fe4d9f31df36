/*
 * Holds the data of one payment and describes under which names they are reported. The sender
 * fills the members, and Describe ties each of them to a parameter of the event.
 */
#pragma once

#include <optional>
#include <string>

#include "analytics/BasicEvent.h"
#include "base/DateTime.h"

namespace InAppPurchase {

// Tells the backend of a payment, with all that it needs to see whether there was one. A purchase that was interrupted
// may come twice: the transaction is the same.
struct UnvalidatedTransactionEvent : BasicEvent {
    std::string TransactionName, ProductId, PurchaseSessionId, TransactionId, TransactionReceipt;
    // Taken when the event is created. Whoever reports a payment later than it was made has to set
    // the time himself.
    DateTime ClientPurchasedTimestamp = DateTime::UtcNow();
    // Optional members can stay empty, which keeps an unknown price apart from a price of 0.
    std::optional<double> LocalPrice;
    std::optional<std::string> LocalCurrencyCode;
    int Price = 0;
    std::optional<std::string> OrderId;
    std::string Store;
    std::optional<std::string> TransactionSignature;
    // Set from the start, so a sender who wants no validation has to say so.
    std::optional<bool> ValidateTransaction = true;
    std::optional<std::string> IAPProvider, BundleIdentifier, AdvertisingId, FacebookAttributionId;

    // The strings are the names outside the program, so a member can be renamed here without
    // changing the event. A new member isn't reported until it gets a line here.
    static void Describe(auto& type) {
        using Event = UnvalidatedTransactionEvent;
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"unvalidatedTransaction"});
        type.Parameter("TransactionName", &Event::TransactionName).Parameter("ProductId", &Event::ProductId);
        type.Parameter("PurchaseSessionId", &Event::PurchaseSessionId);
        type.Parameter("TransactionId", &Event::TransactionId);
        type.Parameter("TransactionReceipt", &Event::TransactionReceipt);
        type.Parameter("ClientPurchasedTimestamp", &Event::ClientPurchasedTimestamp);
        type.Parameter("LocalPrice", &Event::LocalPrice).Parameter("LocalCurrencyCode", &Event::LocalCurrencyCode);
        type.Parameter("Price", &Event::Price).Parameter("OrderId", &Event::OrderId).Parameter("Store", &Event::Store);
        type.Parameter("TransactionSignature", &Event::TransactionSignature);
        type.Parameter("ValidateTransaction", &Event::ValidateTransaction);
        type.Parameter("IAPProvider", &Event::IAPProvider).Parameter("BundleIdentifier", &Event::BundleIdentifier);
        type.Parameter("AdvertisingId", &Event::AdvertisingId);
        type.Parameter("FacebookAttributionId", &Event::FacebookAttributionId);
    }
};

}  // namespace InAppPurchase
