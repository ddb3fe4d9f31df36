#include "shop/older/OLDShopViewItem.h"

#include "base/Text.h"
#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "shop/ShopViewHelper.h"

void OLDShopViewItem::Describe(Description<OLDShopViewItem>& type) {
    using Item = OLDShopViewItem;
    type.Extends<Component>().Field("amount", &Item::amount).Field("price", &Item::price);
    type.Field("saveTitle", &Item::saveTitle).Field("saveAmount", &Item::saveAmount);
    type.Field("unlimitedLivesBanner", &Item::unlimitedLivesBanner)
        .Field("unlimitedLivesDurationLabel", &Item::unlimitedLivesDurationLabel);
    type.Field("coinSprite", &Item::coinSprite).Field("coinSpawnPos", &Item::coinSpawnPos);
    type.Field("bestOfferSticker", &Item::bestOfferSticker)
        .Field("mostPopularOfferSticker", &Item::mostPopularOfferSticker);
    type.Message("Clicked", &Item::Clicked);
}

void OLDShopViewItem::Initialize(ShopItem item, bool isBestOffer) {
    shopItem = std::move(item);
    const auto shop = ManagerRepository::Get<ShopSystem>();
    const ShopConfig& config = *shop->config;
    // Packs for money have no price in coins, and use this field for the saving.
    const int percentSaved = shopItem.CurrencyPrice;
    const bool showSaving = percentSaved > 0 && config.ShowSaveAmountText;
    saveTitle->Owner().SetActive(showSaving);
    saveAmount->Owner().SetActive(showSaving);
    saveAmount->SetText(Text::Fill("{0}%", {std::to_string(percentSaved)}));
    bestOfferSticker->SetActive(config.ShowBestOfferSticker && (percentSaved < 1 || isBestOffer));
    mostPopularOfferSticker->SetActive(shopItem.CustomTag.contains("popular"));
    ShowUnlimitedLives(config);
    amount->SetText(L::FormatNumber(shopItem.CoinAmount()));
    if (const auto metaData = shop->shopManager->GetMetaDataForShopItem(shopItem))
        coinSprite->SetSpriteName(metaData->imageSpriteName);
    RefreshPrice();
    pricesChanged = shop->products->StoreProductsUpdated.Subscribe([this] { RefreshPrice(); });
}

void OLDShopViewItem::ShowUnlimitedLives(const ShopConfig& config) {
    const int seconds = shopItem.Amount(InventoryItem::UnlimitedLives);
    unlimitedLivesBanner->SetActive(seconds > 0 && config.ShowInfiniteLifeRibbon);
    const bool isLong = seconds > 3600;
    unlimitedLivesDurationLabel->SetText(
        Text::Fill(L::Get(isLong ? "{0}h" : "{0}m"), {Text::OfNumber(seconds / (isLong ? 3600.0 : 60.0))}));
}

void OLDShopViewItem::RefreshPrice() {
    const auto product = shopItem.GetInAppProduct(*ManagerRepository::Get<ShopSystem>()->products);
    price->SetText(product ? product->FormattedPrice() : L::Get("Loading..."));
}
