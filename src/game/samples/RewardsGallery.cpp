#include "game/samples/RewardsGallery.h"

#include "boot/ManagerRepository.h"
#include "inventory/BoosterUnlocked.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/InventoryManager.h"
#include "inventory/RewardView.h"
#include "inventory/VisualInventorySystemBuilder.h"
#include "ui/UIViewManager.h"

void RewardsGallery::Describe(Description<RewardsGallery>& type) {
    type.Extends<UIView>()
        .Message("ShowCoins", &RewardsGallery::ShowCoins)
        .Message("ShowTwelve", &RewardsGallery::ShowTwelve)
        .Message("ShowPlain", &RewardsGallery::ShowPlain)
        .Message("ShowBooster", &RewardsGallery::ShowBooster)
        .Message("SpendCoins", &RewardsGallery::SpendCoins)
        .Message("ShowItems", &RewardsGallery::ShowItems)
        .Message("ShowGift", &RewardsGallery::ShowGift);
}

void RewardsGallery::ViewWillAppear() {
    if (!ManagerRepository::Has<IUnlimitedItems>()) return;
    bar = ObtainOverlay<CurrencyOverlay>();
    lives = ObtainOverlay<LivesOverlay>();
    FullScreenManager fullScreens(nullptr);
    controller = std::make_shared<UIController>(UIViewManager::Instance(), fullScreens);
    visualInventory = VisualInventorySystemBuilder({ManagerRepository::Get<IInventoryManager>(),
                                                    ManagerRepository::Get<IUnlimitedItems>(), controller})
                          .Build()
                          .visualInventory;
    controller->ViewCreated.Raise(*this);
    for (auto* label : Owner().GetAllInTree<InventoryLabel>()) label->StartListen(visualInventory);
}

void RewardsGallery::Reward(const std::vector<ItemAmount>& rewards) {
    InventoryManager::Instance().Add(rewards, "cheat");
    UIViewManager::Instance().ShowView<RewardView>(RewardView::Input{"Well done!", rewards});
}

void RewardsGallery::ShowTwelve() {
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

void RewardsGallery::ShowPlain() {
    const std::vector<ItemAmount> rewards{{InventoryItem::TicketGold, 1}, {"FromTheFuture", 3}};
    InventoryManager::Instance().Add(rewards, "cheat");
    UIViewManager::Instance().ShowView<GenericRewardGridView>(rewards);
}

void RewardsGallery::ShowBooster() {
    const InventoryItem booster = InventoryItem::BoosterSuperQueue;
    InventoryManager::Instance().Add(booster, 3, "cheat");
    UIViewManager::Instance().ShowView<BoosterUnlockedView>(
        BoosterUnlockedView::BoosterUnlockedViewParameters{booster, {{booster, 3}}, {}});
}

void RewardsGallery::SpendCoins(UIEvent& event) {
    InventoryManager::Instance().ConsumeCoins(100, "cheat");
    bar->coinAnimator->UseCoins(event.sender->Position(), 5, 0.5f);
}

std::shared_ptr<InventoryItemTransaction> RewardsGallery::MakeTransaction() const {
    const auto transaction =
        std::make_shared<InventoryTransaction>(ManagerRepository::Get<IInventoryManager>(), visualInventory);
    transaction->Add({{InventoryItem::TicketGold, 3}, {InventoryItem::SeasonPassPoints, 40}}, "cheat");
    return transaction;
}

void RewardsGallery::ShowItems() {
    const auto data = std::make_shared<DefaultRewardData>();
    data->transaction = MakeTransaction();
    Fiber::Run(DefaultRewardFlowFactory(controller).CreateRewardFlow(data)->Run());
}

// Shows another chest with each tap.
void RewardsGallery::ShowGift() {
    const auto data = std::make_shared<DefaultGiftRewardData>();
    data->transaction = MakeTransaction();
    data->rewardTier = static_cast<GiftRewardTier>(gifts++ % 3 - 1);
    data->rewardText = "A present!";
    Fiber::Run(DefaultGiftRewardFlowFactory(controller).CreateRewardFlow(data)->Run());
}
