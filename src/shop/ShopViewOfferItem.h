#pragma once

#include <optional>

#include "inventory/SagaRewardGrid.h"
#include "shop/ShopItem.h"
#include "ui/Instantiator.h"

// A special offer as a row: what is in it, and what it costs. The caller fills the label with the time that is left.
class ShopViewOfferItem final : public Component {
public:
    static void Describe(Description<ShopViewOfferItem>& type);

    // Without an offer there is nothing to buy.
    void Initialize(std::optional<ShopItem> offer, bool showRemainingDuration);
    const std::optional<ShopItem>& GetShopItem() const { return shopItem; }
    // The rewards fly to where the player keeps them, and are shown in the row again afterwards.
    Routine AnimateRewards();

    Event<ShopViewOfferItem&> OnClick;
    Handle<UILabel> timeRemainingDurationLabel;

private:
    void RefreshPrice();
    void ShowUnlimitedLives();
    void Clicked() { OnClick.Raise(*this); }

    std::optional<ShopItem> shopItem;
    Handle<UILabel> price, unlimitedLivesDurationLabel;
    Handle<SceneObject> purchaseButton, unlimitedLivesBanner, timeRemainingBanner;
    Handle<UIInstantiator> rewardGrid;
    Subscription pricesChanged;
};
