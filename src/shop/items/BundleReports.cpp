#include "shop/items/BundleReports.h"

namespace ShopItemPurchasing {

namespace {

std::string DescribeReward(const std::vector<GameItem>& items) {
    std::string text;
    for (const GameItem& item : items)
        text += fmt::format("{}{}x{}", text.empty() ? "" : ",", item.ItemId, item.Amount);
    return text;
}

}  // namespace

void BundleReports::LogPurchaseStarted(std::string tag, const std::vector<GameItem>& gameItems,
                                       std::string iapIdentifier, int coinPrice) const {
    analytics->LogEvent(
        ShopPurchaseStartedEvent{{std::move(tag), DescribeReward(gameItems), std::move(iapIdentifier), coinPrice}});
}

void BundleReports::LogPurchaseCompleted(std::string tag, const std::vector<GameItem>& gameItems,
                                         std::string iapIdentifier, int coinPrice, bool deferredPurchase,
                                         std::optional<std::string> purchaseSessionId,
                                         std::optional<std::string> transactionId) const {
    analytics->LogEvent(
        ShopPurchaseCompletedEvent{{std::move(tag), DescribeReward(gameItems), std::move(iapIdentifier), coinPrice},
                                   deferredPurchase,
                                   std::move(purchaseSessionId),
                                   std::move(transactionId)});
}

}  // namespace ShopItemPurchasing
