#pragma once

#include <memory>
#include <string>

#include "analytics/Analytics.h"
#include "analytics/ExternalAnalytics.h"
#include "platform/SystemInfo.h"
#include "shop/DeferredPurchases.h"

namespace InAppPurchase {

// Tells each step of a purchase, and of each payment what the backend needs to check it.
class PurchaseReports {
public:
    PurchaseReports(std::string providerName, std::shared_ptr<IAnalytics> analytics,
                    std::shared_ptr<IProducts> products, std::shared_ptr<IExternalAnalytics> externalAnalytics,
                    std::shared_ptr<ISystemInfo> systemInfo)
        : providerName(std::move(providerName)),
          analytics(std::move(analytics)),
          products(std::move(products)),
          externalAnalytics(std::move(externalAnalytics)),
          systemInfo(std::move(systemInfo)) {}

    void LogPurchaseStarted(const std::string& sessionId, const InAppProduct& product) const;
    void LogPurchaseFailed(const std::string& sessionId, const InAppProduct& product, std::string error) const;
    void LogPurchaseCancelled(const std::string& sessionId, const InAppProduct& product, std::string error) const;
    void LogPurchaseSucceeded(const std::string& sessionId, const InAppProduct& product,
                              std::string transactionId) const;
    void LogUnvalidatedPurchase(const PurchaseEventData& purchase) const;
    void LogDeferredPurchase(const PurchaseEventData& purchase, int observers) const;

private:
    // Null for a product that the configuration doesn't have, which is reported.
    std::shared_ptr<const InAppProduct> FindProduct(const PurchaseEventData& purchase) const;

    std::string providerName;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IProducts> products;
    std::shared_ptr<IExternalAnalytics> externalAnalytics;
    std::shared_ptr<ISystemInfo> systemInfo;
};

}  // namespace InAppPurchase
