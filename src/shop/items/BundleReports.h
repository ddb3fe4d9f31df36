#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "inventory/GameItems.h"

namespace ShopItemPurchasing {

// These events contain nothing about the player.
struct ShopPurchaseEvent {
    std::string Tag;     // where the purchase was started
    std::string Reward;  // "Coinx100,Lifex2"
    std::string IAPIdentifier;
    int CoinPrice = 0;

    static void Describe(auto& type) {
        type.Parameter("Tag", &ShopPurchaseEvent::Tag).Parameter("Reward", &ShopPurchaseEvent::Reward);
        type.Parameter("IAPIdentifier", &ShopPurchaseEvent::IAPIdentifier);
        type.Parameter("CoinPrice", &ShopPurchaseEvent::CoinPrice);
    }
};

struct ShopPurchaseStartedEvent : ShopPurchaseEvent {
    static void Describe(auto& type) {
        type.template Extends<ShopPurchaseEvent>().With(AnalyticsEvent{"shopPurchaseStarted"});
    }
};

struct ShopPurchaseCompletedEvent : ShopPurchaseEvent {
    bool DeferredPurchase = false;
    std::optional<std::string> PurchaseSessionId, TransactionId;  // set for purchases with money

    static void Describe(auto& type) {
        using Completed = ShopPurchaseCompletedEvent;
        type.template Extends<ShopPurchaseEvent>().With(AnalyticsEvent{"shopPurchaseCompleted"});
        type.Parameter("DeferredPurchase", &Completed::DeferredPurchase);
        type.Parameter("PurchaseSessionId", &Completed::PurchaseSessionId);
        type.Parameter("TransactionId", &Completed::TransactionId);
    }
};

class BundleReports {
public:
    explicit BundleReports(std::shared_ptr<IAnalytics> analytics) : analytics(std::move(analytics)) {}

    void LogPurchaseStarted(std::string tag, const std::vector<GameItem>& gameItems, std::string iapIdentifier,
                            int coinPrice) const;
    void LogPurchaseCompleted(std::string tag, const std::vector<GameItem>& gameItems, std::string iapIdentifier,
                              int coinPrice, bool deferredPurchase, std::optional<std::string> purchaseSessionId = {},
                              std::optional<std::string> transactionId = {}) const;

private:
    std::shared_ptr<IAnalytics> analytics;
};

}  // namespace ShopItemPurchasing
