#include "shop/purchase/PurchaseReports.h"

#include "shop/UnvalidatedTransactionEvent.h"
#include "shop/purchase/PurchaseEvents.h"

namespace InAppPurchase {

void PurchaseReports::LogPurchaseStarted(const std::string& sessionId, const InAppProduct& product) const {
    analytics->LogEvent(PurchaseStartedEvent(sessionId, product));
}
void PurchaseReports::LogPurchaseFailed(const std::string& sessionId, const InAppProduct& product,
                                        std::string error) const {
    analytics->LogEvent(PurchaseFailedEvent(sessionId, product, std::move(error)));
}
void PurchaseReports::LogPurchaseCancelled(const std::string& sessionId, const InAppProduct& product,
                                           std::string error) const {
    analytics->LogEvent(PurchaseCancelledEvent(sessionId, product, std::move(error)));
}
void PurchaseReports::LogPurchaseSucceeded(const std::string& sessionId, const InAppProduct& product,
                                           std::string transactionId) const {
    analytics->LogEvent(PurchaseSucceededEvent(sessionId, product, std::move(transactionId)));
}

void PurchaseReports::LogUnvalidatedPurchase(const PurchaseEventData& purchase) const {
    const auto product = FindProduct(purchase);
    if (!product) return;
    const TransactionData& transaction = purchase.TransactionData;
    const double localPrice = product->GetParsedLocalPrice();

    UnvalidatedTransactionEvent event;
    event.TransactionName = "IAP - " + product->Title();
    event.ProductId = product->Identifier();
    event.PurchaseSessionId = purchase.SessionId;
    event.TransactionId = transaction.Id;
    event.TransactionReceipt = transaction.Receipt;
    event.LocalPrice = localPrice;
    event.LocalCurrencyCode = product->GetCurrencyCode();
    event.Price = product->GetIntConvertedVantrelInfoPrice();
    event.OrderId = transaction.OrderId;
    event.Store = systemInfo->GetStore();
    event.TransactionSignature = transaction.Signature;
    event.IAPProvider = providerName;
    event.BundleIdentifier = systemInfo->GetPackageName();
    event.AdvertisingId = systemInfo->GetAdvertisingId();
    event.FacebookAttributionId = systemInfo->GetSocialAttributionId();
    analytics->LogEvent(std::move(event));

    const bool hasLocalPrice = localPrice > 0;
    externalAnalytics->Track(
        "in_app_purchase",
        InAppPurchaseDTO{.identifier = product->Identifier(),
                         .title = product->Title(),
                         .currencyCode = hasLocalPrice ? product->GetCurrencyCode() : product->VantrelInfo.CurrencyCode,
                         .localPrice = hasLocalPrice ? localPrice : product->VantrelInfo.Price,
                         .transactionId = transaction.Id,
                         .transactionReceipt = transaction.Receipt,
                         .transactionSignature = transaction.Signature});
}

void PurchaseReports::LogDeferredPurchase(const PurchaseEventData& purchase, int observers) const {
    if (const auto product = FindProduct(purchase))
        analytics->LogEvent(PurchaseDeferredEvent(purchase, *product, observers));
}

std::shared_ptr<const InAppProduct> PurchaseReports::FindProduct(const PurchaseEventData& purchase) const {
    auto product = products->GetConfigDefinedProduct(purchase.ProductIdentifier);
    if (!product) analytics->LogEvent(PurchaseSuccessfulUnknownIdentifier(purchase));
    return product;
}

}  // namespace InAppPurchase
