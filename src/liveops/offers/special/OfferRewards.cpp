#include "liveops/offers/special/OfferRewards.h"

#include <algorithm>

#include "inventory/RewardView.h"
#include "platform/L.h"
#include "ui/UIViewManager.h"

bool OfferRewards::IsCoinItem(const ItemAmount& reward) { return reward.ItemId == InventoryItem::Coin; }

bool OfferRewards::IsItemSupported(const ItemAmount& reward) {
    static const std::vector<InventoryItem> supported{InventoryItem::Coin,
                                                      InventoryItem::BoosterRainbowBubble,
                                                      InventoryItem::BoosterSuperQueue,
                                                      InventoryItem::BoosterFinalPower,
                                                      InventoryItem::BoosterShield,
                                                      InventoryItem::BoosterSuperAim,
                                                      InventoryItem::BoosterExtraMoves,
                                                      InventoryItem::UnlimitedLives,
                                                      InventoryItem::BoosterShield_Unlimited,
                                                      InventoryItem::BoosterSuperAim_Unlimited,
                                                      InventoryItem::BoosterSuperQueue_Unlimited};
    return std::ranges::find(supported, reward.ItemId) != supported.end();
}

std::string OfferRewards::GetFormattedCoinsAmount(const std::vector<ItemAmount>& rewards) {
    const auto coins = std::ranges::find_if(rewards, IsCoinItem);
    return coins == rewards.end() ? std::string() : "[C] " + L::FormatNumber(coins->Amount);
}

Routine OfferRewards::AnimateClaimingRewards(std::vector<ItemAmount> rewards) {
    co_yield UIViewManager::Instance()
        .ShowView<RewardView>(RewardView::Input{L::Get("Special Offer!"), std::move(rewards)})
        .WaitForClose();
}
