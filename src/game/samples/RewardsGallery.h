#pragma once

#include "inventory/CurrencyOverlay.h"
#include "inventory/LivesOverlay.h"
#include "inventory/RewardFlows.h"
#include "ui/UIEvent.h"

// The bars at the top, rewards that fly to them, and presents for screens with counters of their own:
// `./play --show Gallery/Rewards`.
class RewardsGallery final : public UIView {
public:
    static void Describe(Description<RewardsGallery>& type);

protected:
    void ViewWillAppear() override;

private:
    void ShowCoins() { Reward({{InventoryItem::Coin, 25}, {InventoryItem::BoosterShield, 2}}); }
    void ShowTwelve();
    void ShowPlain();
    void ShowBooster();
    void SpendCoins(UIEvent&);
    void ShowItems();
    void ShowGift();
    static void Reward(const std::vector<ItemAmount>& rewards);
    std::shared_ptr<InventoryItemTransaction> MakeTransaction() const;

    Handle<CurrencyOverlay> bar;
    Handle<LivesOverlay> lives;
    std::shared_ptr<IUIController> controller;
    std::shared_ptr<IVisualInventory> visualInventory;
    int gifts = 0;
};
