#pragma once

#include "inventory/CurrencyOverlay.h"
#include "inventory/LivesOverlay.h"
#include "ui/UIView.h"

// The bars at the top and rewards that fly to them: `./play --show Gallery/Rewards`.
class RewardsGallery final : public UIView {
public:
    static void Describe(Description<RewardsGallery>& type);

protected:
    void ViewWillAppear() override { bar = ObtainOverlay<CurrencyOverlay>(), lives = ObtainOverlay<LivesOverlay>(); }

private:
    void ShowCoins(UIEvent&) { Reward({{InventoryItem::Coin, 25}, {InventoryItem::BoosterShield, 2}}); }
    void ShowTwelve(UIEvent&);
    void ShowPlain(UIEvent&);
    void SpendCoins(UIEvent&);
    static void Reward(const std::vector<ItemAmount>& rewards);

    Handle<CurrencyOverlay> bar;
    Handle<LivesOverlay> lives;
};
