#pragma once

#include "inventory/SagaRewardGrid.h"
#include "shop/views/ShopViewItemData.h"
#include "ui/AnimatedButton.h"

// A shelf of the shop: the picture of what stands on it, how many coins and what else, and its price. Templates leave
// out what they have no room for.
class ShopViewItem final : public Component {
public:
    static void Describe(Description<ShopViewItem>& type);

    void Initialize(ShopViewItemData data);
    void SetPrice(const ShopViewItemData& data);
    const ::ShopItem& ShopItem() const { return itemData.ShopItem; }

    Event<ShopViewItem&> OnClick;

private:
    void SetUnlimitedLives();
    void SetMark();
    void Clicked() { OnClick.Raise(*this); }

    ShopViewItemData itemData;
    Handle<UISprite> picture;
    Handle<ButtonWithTitle> price;
    Handle<SceneObject> free;  // shown below the price, which moves up for it
    Handle<UILabel> coinsAmountLabel, unlimitedLivesDurationLabel;
    Handle<SceneObject> unlimitedLivesPivot, markPivot;
    Handle<UILabel> mark;          // what is special about it
    Handle<UIElement> rewardGrid;  // for everything else, each like the reward item
    Handle<RewardItem> rewardItem;
};

// The headline over a tier of shelves, or over a bundle by itself.
class ShopItemHeader final : public Component {
public:
    static void Describe(Description<ShopItemHeader>& type);
    void SetHeader(int index);  // the usual headline of a tier
    void SetHeader(int index, std::string text);

private:
    Handle<UILabel> title;
    Handle<UISprite> ribbon;
};
