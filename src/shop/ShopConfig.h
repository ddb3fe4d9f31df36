#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "shop/ShopItem.h"

struct ShopConfig {
    std::vector<ShopItem> ShopItems;

    // How the shop looks. The configuration is read once, when the game starts.
    std::vector<std::string> FilteredItems;       // those that are shown before the player asks for more; empty: all
    std::string PopularBundle, BestValueBundle;   // items with a mark
    std::vector<ItemAmount> RewardForWatchingAd;  // only the first one counts; without any, no video is offered

    // For the older shop.
    bool ShowInfiniteLifeRibbon = false, ShowBestOfferSticker = false, ShowSaveAmountText = false;
    std::string MinimumVersionToShowAdRemovalTextIOS;  // "1.20.0"
    // Whether the shop tells that purchases remove advertisements. It does when no part of the game's version is above
    // that part of the other version. Both versions need three parts.
    bool ShouldShowRemoveAdsText(std::string_view gameVersion) const;

    static void Describe(auto& type) {
        using Config = ShopConfig;
        type.With(ConfigProvider{"ShopConfig"}).Json("ShopItems", &Config::ShopItems);
        type.Json("FilteredItems", &Config::FilteredItems).Json("PopularBundle", &Config::PopularBundle);
        type.Json("BestValueBundle", &Config::BestValueBundle);
        type.Json("RewardForWatchingAd", &Config::RewardForWatchingAd);
        type.Json("ShowInfiniteLifeRibbon", &Config::ShowInfiniteLifeRibbon);
        type.Json("ShowBestOfferSticker", &Config::ShowBestOfferSticker);
        type.Json("ShowSaveAmountText", &Config::ShowSaveAmountText);
        type.Json("MinimumVersionToShowAdRemovalTextIOS", &Config::MinimumVersionToShowAdRemovalTextIOS);
    }
};
