#include "shop/views/ShopViewItem.h"

#include <algorithm>

#include "base/Text.h"
#include "platform/L.h"

void ShopViewItem::Describe(Description<ShopViewItem>& type) {
    type.Extends<Component>()
        .Field("picture", &ShopViewItem::picture)
        .Field("price", &ShopViewItem::price)
        .Field("free", &ShopViewItem::free);
    type.Field("coinsAmountLabel", &ShopViewItem::coinsAmountLabel)
        .Field("unlimitedLivesPivot", &ShopViewItem::unlimitedLivesPivot)
        .Field("unlimitedLivesDurationLabel", &ShopViewItem::unlimitedLivesDurationLabel);
    type.Field("markPivot", &ShopViewItem::markPivot).Field("mark", &ShopViewItem::mark);
    type.Field("rewardGrid", &ShopViewItem::rewardGrid).Field("rewardItem", &ShopViewItem::rewardItem);
    type.Message("Clicked", &ShopViewItem::Clicked);
}

void ShopViewItem::Initialize(ShopViewItemData data) {
    itemData = std::move(data);
    SetPrice(itemData);
    if (free && itemData.CostsNothing) {
        free->SetActive(true);
        SceneObject& title = *price->Owner().Find("Title");
        title.SetLocalPosition(title.LocalPosition() + vec3(0, 11, 0));
    }
    if (picture && itemData.MetaData) picture->SetSpriteName(itemData.MetaData->imageSpriteName);
    coinsAmountLabel->SetText(L::FormatNumber(itemData.ShopItem.CoinAmount()));
    if (unlimitedLivesPivot) SetUnlimitedLives();
    if (markPivot) SetMark();
    if (!rewardGrid) return;
    for (const ItemAmount& reward : itemData.ShopItem.Rewards) {
        if (reward.ItemId == InventoryItem::Coin || reward.ItemId == InventoryItem::UnlimitedLives) continue;
        SceneObject& icon = SceneObject::Clone(rewardItem->Owner(), &rewardGrid->Owner());
        icon.SetName(reward.ItemId.Text());
        icon.SetActive(true);
        icon.Need<RewardItem>().Show(reward);
    }
    rewardGrid->MarkNeedsLayout();
}

void ShopViewItem::SetPrice(const ShopViewItemData& data) {
    price->SetTitle(data.FormattedPrice);
    price->SetBackground(data.IsForSale ? "button-green" : "button-grey");
}

void ShopViewItem::SetUnlimitedLives() {
    const int seconds = itemData.ShopItem.Amount(InventoryItem::UnlimitedLives);
    unlimitedLivesPivot->SetActive(seconds > 0);
    const bool isShort = seconds < 3600;
    unlimitedLivesDurationLabel->SetText(Text::OfNumber(seconds / (isShort ? 60.0 : 3600.0)) + (isShort ? "m" : "h"));
}

void ShopViewItem::SetMark() {
    markPivot->SetActive(itemData.IsMostPopular || itemData.IsBestValue);
    mark->SetText(L::Get(itemData.IsMostPopular ? "Most popular" : "Best value"));
}

void ShopItemHeader::Describe(Description<ShopItemHeader>& type) {
    type.Extends<Component>().Field("title", &ShopItemHeader::title).Field("ribbon", &ShopItemHeader::ribbon);
}

void ShopItemHeader::SetHeader(int index) {
    constexpr const char* tiers[] = {"Kitten Bundles", "Treat Bundles", "Purrfect Bundles", "Pawsome Bundles",
                                     "The Cat's Meow Bundles"};
    SetHeader(index, L::Get(tiers[std::min(index, 4)]));
}

void ShopItemHeader::SetHeader(int index, std::string text) {
    constexpr const char* ribbons[] = {"ribbon", "ribbon-green", "ribbon-purple", "ribbon-red", "ribbon-yellow"};
    title->SetText(std::move(text));
    ribbon->SetSpriteName(ribbons[index % 5]);
}
