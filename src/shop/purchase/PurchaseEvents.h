// What is reported of purchases for money.
#pragma once

#include <optional>
#include <string>

#include "analytics/BasicEvent.h"
#include "shop/DeferredPurchases.h"

namespace InAppPurchase {

struct PurchaseBasicEvent : BasicEvent {
    std::string PurchaseSessionId, ProductId;
    int Price = 0;  // as configured, in hundredths
    std::optional<std::string> LocalCurrencyCode;
    std::optional<double> LocalPrice;

    PurchaseBasicEvent(std::string sessionId, const InAppProduct& product)
        : PurchaseSessionId(std::move(sessionId)),
          ProductId(product.Identifier()),
          Price(product.GetIntConvertedVantrelInfoPrice()),
          LocalCurrencyCode(product.GetCurrencyCode()),
          LocalPrice(product.GetParsedLocalPrice()) {}

    static void Describe(auto& type) {
        using Event = PurchaseBasicEvent;
        type.template Extends<BasicEvent>().Parameter("PurchaseSessionId", &Event::PurchaseSessionId);
        type.Parameter("ProductId", &Event::ProductId).Parameter("Price", &Event::Price);
        type.Parameter("LocalCurrencyCode", &Event::LocalCurrencyCode).Parameter("LocalPrice", &Event::LocalPrice);
    }
};

struct PurchaseStartedEvent : PurchaseBasicEvent {
    using PurchaseBasicEvent::PurchaseBasicEvent;
    static void Describe(auto& type) {
        type.template Extends<PurchaseBasicEvent>().With(AnalyticsEvent{"purchaseStarted"});
    }
};

struct PurchaseSucceededEvent : PurchaseBasicEvent {
    std::string TransactionId;

    PurchaseSucceededEvent(std::string sessionId, const InAppProduct& product, std::string transactionId)
        : PurchaseBasicEvent(std::move(sessionId), product), TransactionId(std::move(transactionId)) {}
    static void Describe(auto& type) {
        type.template Extends<PurchaseBasicEvent>().With(AnalyticsEvent{"purchaseSucceeded"});
        type.Parameter("TransactionId", &PurchaseSucceededEvent::TransactionId);
    }
};

struct PurchaseFailedEvent : PurchaseBasicEvent {
    std::string Error;

    PurchaseFailedEvent(std::string sessionId, const InAppProduct& product, std::string error)
        : PurchaseBasicEvent(std::move(sessionId), product), Error(std::move(error)) {}
    static void Describe(auto& type) {
        type.template Extends<PurchaseBasicEvent>().With(AnalyticsEvent{"purchaseFailed"});
        type.Parameter("Error", &PurchaseFailedEvent::Error);
    }
};

struct PurchaseCancelledEvent : PurchaseBasicEvent {
    std::string Error;

    PurchaseCancelledEvent(std::string sessionId, const InAppProduct& product, std::string error)
        : PurchaseBasicEvent(std::move(sessionId), product), Error(std::move(error)) {}
    static void Describe(auto& type) {
        type.template Extends<PurchaseBasicEvent>().With(AnalyticsEvent{"purchaseCancelled"});
        type.Parameter("Error", &PurchaseCancelledEvent::Error);
    }
};

struct PurchaseDeferredEvent : PurchaseBasicEvent {
    std::string TransactionId;
    int NumObservers = 0;  // how many observers gave something for it

    PurchaseDeferredEvent(const PurchaseEventData& purchase, const InAppProduct& product, int observers)
        : PurchaseBasicEvent(purchase.SessionId, product),
          TransactionId(purchase.TransactionData.Id),
          NumObservers(observers) {}
    static void Describe(auto& type) {
        type.template Extends<PurchaseBasicEvent>().With(AnalyticsEvent{"purchaseDeferred"});
        type.Parameter("TransactionId", &PurchaseDeferredEvent::TransactionId);
        type.Parameter("NumObservers", &PurchaseDeferredEvent::NumObservers);
    }
};

struct PurchaseSuccessfulUnknownIdentifier : BasicEvent {
    std::string ProductId, PurchaseSessionId, TransactionId, TransactionData;

    explicit PurchaseSuccessfulUnknownIdentifier(const PurchaseEventData& purchase)
        : ProductId(purchase.ProductIdentifier),
          PurchaseSessionId(purchase.SessionId),
          TransactionId(purchase.TransactionData.Id),
          TransactionData(purchase.TransactionData.Info) {}
    static void Describe(auto& type) {
        using Event = PurchaseSuccessfulUnknownIdentifier;
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"purchaseSuccessfulUnknownIdentifier"});
        type.Parameter("ProductId", &Event::ProductId).Parameter("PurchaseSessionId", &Event::PurchaseSessionId);
        type.Parameter("TransactionId", &Event::TransactionId).Parameter("TransactionData", &Event::TransactionData);
    }
};

}  // namespace InAppPurchase
