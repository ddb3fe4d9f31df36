#include "game/samples/RewardsGallery.h"

#include "inventory/InventoryManager.h"
#include "inventory/RewardView.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"

void RewardsGallery::Describe(Description<RewardsGallery>& type) {
    type.Extends<UIView>()
        .Message("ShowCoins", &RewardsGallery::ShowCoins)
        .Message("ShowTwelve", &RewardsGallery::ShowTwelve)
        .Message("ShowPlain", &RewardsGallery::ShowPlain)
        .Message("SpendCoins", &RewardsGallery::SpendCoins);
}

void RewardsGallery::Reward(const std::vector<ItemAmount>& rewards) {
    for (const ItemAmount& reward : rewards) InventoryManager::Instance().Add(reward.ItemId, reward.Amount, "cheat");
    UIViewManager::Instance().ShowView<RewardView>(RewardView::Input{"Well done!", rewards});
}

void RewardsGallery::ShowTwelve(UIEvent&) {
    Reward({{InventoryItem::Coin, 250},
            {InventoryItem::Life, 2},
            {InventoryItem::BoosterRainbowBubble, 1},
            {InventoryItem::BoosterShield, 3},
            {InventoryItem::BoosterSuperAim, 1},
            {InventoryItem::BoosterSuperQueue, 2},
            {InventoryItem::BoosterShield_Unlimited, 3600},
            {InventoryItem::UnlimitedLives, 5400},
            {InventoryItem::TicketGold, 1},
            {InventoryItem::SeasonPassPoints, 40},
            {InventoryItem::BonusDrop, 12},
            {InventoryItem::BoosterFinalPower, 1}});
}

void RewardsGallery::ShowPlain(UIEvent&) {
    const std::vector<ItemAmount> rewards{{InventoryItem::TicketGold, 1}, {"FromTheFuture", 3}};
    for (const ItemAmount& reward : rewards) InventoryManager::Instance().Add(reward.ItemId, reward.Amount, "cheat");
    UIViewManager::Instance().ShowView<GenericRewardGridView>(rewards);
}

void RewardsGallery::SpendCoins(UIEvent& event) {
    InventoryManager::Instance().ConsumeCoins(100, "cheat");
    bar->coinAnimator->UseCoins(event.sender->Position(), 5, 0.5f);
}
