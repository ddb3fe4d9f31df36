// What the backend says of one offer. A block that is missing reads as its defaults.
#pragma once

#include <string>
#include <vector>

#include "base/Color.h"
#include "inventory/InventoryItem.h"

enum class SpecialOfferTypeEnum : int { IAP = 0, Coins = 1, Free = 2 };
enum class SpecialOfferTemplate : int { PricePositionToTheRight = 0, PricePositionOnBuyButton = 1 };

// How a label differs from that of the template.
struct OfferLabelStyle {
    bool OverrideColor = false;
    Color LabelColor = Color::clear;
    bool OverrideStrokeColor = false;
    Color StrokeColor = Color::clear;
    bool EnableShadow = false;

    static void Describe(auto& type) {
        type.Json("OverrideColor", &OfferLabelStyle::OverrideColor).Json("LabelColor", &OfferLabelStyle::LabelColor);
        type.Json("OverrideStrokeColor", &OfferLabelStyle::OverrideStrokeColor)
            .Json("StrokeColor", &OfferLabelStyle::StrokeColor)
            .Json("EnableShadow", &OfferLabelStyle::EnableShadow);
    }
};

struct SpecialOfferOverview {
    ::SpecialOfferTypeEnum SpecialOfferType = SpecialOfferTypeEnum::IAP;
    ::SpecialOfferTemplate SpecialOfferTemplate = SpecialOfferTemplate::PricePositionToTheRight;
    bool ShowDismissButton = false;  // whether a free offer has this button; all others always have it
    std::string AnalyticsId;
    std::string NotificationDisplayName;
    std::string TextureURL, SideMapButtonTextureURL;  // the template has pictures of its own

    static void Describe(auto& type) {
        using Overview = SpecialOfferOverview;
        type.Json("SpecialOfferType", &Overview::SpecialOfferType)
            .Json("SpecialOfferTemplate", &Overview::SpecialOfferTemplate)
            .Json("ShowDismissButton", &Overview::ShowDismissButton);
        type.Json("AnalyticsId", &Overview::AnalyticsId)
            .Json("NotificationDisplayName", &Overview::NotificationDisplayName);
        type.Json("TextureURL", &Overview::TextureURL)
            .Json("SideMapButtonTextureURL", &Overview::SideMapButtonTextureURL);
    }
};

// Products are named without the prefix of the game.
struct SpecialOfferNewPrice : OfferLabelStyle {
    std::string IapPriceNow;
    std::string CoinPriceNow;
    static void Describe(auto& type) {
        type.template Extends<OfferLabelStyle>()
            .Json("IapPriceNow", &SpecialOfferNewPrice::IapPriceNow)
            .Json("CoinPriceNow", &SpecialOfferNewPrice::CoinPriceNow);
    }
};
struct SpecialOfferOldPrice : OfferLabelStyle {
    std::string IapPriceBefore;
    std::string CoinPriceBefore, CoinPriceBeforeAsIAP;  // the second goes before the first
    static void Describe(auto& type) {
        type.template Extends<OfferLabelStyle>()
            .Json("IapPriceBefore", &SpecialOfferOldPrice::IapPriceBefore)
            .Json("CoinPriceBefore", &SpecialOfferOldPrice::CoinPriceBefore)
            .Json("CoinPriceBeforeAsIAP", &SpecialOfferOldPrice::CoinPriceBeforeAsIAP);
    }
};
struct SpecialOfferDiscount : OfferLabelStyle {
    std::string PriceReduction;  // in percent
    static void Describe(auto& type) {
        type.template Extends<OfferLabelStyle>().Json("PriceReduction", &SpecialOfferDiscount::PriceReduction);
    }
};
struct SpecialOfferTimer : OfferLabelStyle {
    bool ShowLabel = false;
    static void Describe(auto& type) {
        type.template Extends<OfferLabelStyle>().Json("ShowLabel", &SpecialOfferTimer::ShowLabel);
    }
};
struct SpecialOfferBuyNow : OfferLabelStyle {
    bool ShowLabel = false;
    static void Describe(auto& type) {
        type.template Extends<OfferLabelStyle>().Json("ShowLabel", &SpecialOfferBuyNow::ShowLabel);
    }
};

struct SpecialOfferRewards {
    bool AutomaticRewardLayout = false;  // if not, they are part of the picture
    std::vector<ItemAmount> Reward;
    static void Describe(auto& type) {
        type.Json("AutomaticRewardLayout", &SpecialOfferRewards::AutomaticRewardLayout)
            .Json("OfferEntryRewardConfig", &SpecialOfferRewards::Reward);
    }
};

struct SpecialOfferMetaData {
    SpecialOfferOverview Overview;
    SpecialOfferNewPrice NewPrice;
    SpecialOfferOldPrice OldPrice;
    SpecialOfferDiscount Discount;
    SpecialOfferTimer Timer;
    SpecialOfferBuyNow BuyNow;
    SpecialOfferRewards Rewards;

    static void Describe(auto& type) {
        type.Json("Overview", &SpecialOfferMetaData::Overview).Json("NewPrice", &SpecialOfferMetaData::NewPrice);
        type.Json("OldPrice", &SpecialOfferMetaData::OldPrice).Json("Discount", &SpecialOfferMetaData::Discount);
        type.Json("Timer", &SpecialOfferMetaData::Timer).Json("BuyNow", &SpecialOfferMetaData::BuyNow);
        type.Json("Rewards", &SpecialOfferMetaData::Rewards);
    }
};
