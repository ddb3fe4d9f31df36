#pragma once

#include <string>
#include <vector>

#include "base/Name.h"
#include "engine/assets/Asset.h"
#include "inventory/InventoryItem.h"
#include "shop/InAppProduct.h"

// What the shop sells, by its name in the catalogue.
struct ShopItemIdentifier : Name {
    using Name::Name;
    bool operator==(const ShopItemIdentifier&) const = default;

    static const ShopItemIdentifier Continue, ContinueSpecial, ContinueAfterDeath, ContinueAfterDeathWithBooster;
    static const ShopItemIdentifier ExtraLives, UnlockGate, SkipWaitDailyQuest, SkipPlayDailyQuest, Freebie;
    static const ShopItemIdentifier FillBlue, FillRed, FillGreen, FillYellow;
    static const ShopItemIdentifier CoinPack5, CoinPack5New;  // CoinPack5New has replaced CoinPack5
    static const ShopItemIdentifier Vip, PiggyBankOpen, PiggyBankOffer;
};
inline const ShopItemIdentifier ShopItemIdentifier::Continue{"ShopItemContinue"};
inline const ShopItemIdentifier ShopItemIdentifier::ContinueSpecial{"ShopItemContinueSpecial"};
inline const ShopItemIdentifier ShopItemIdentifier::ContinueAfterDeath{"ContinueAfterDeath"};
inline const ShopItemIdentifier ShopItemIdentifier::ContinueAfterDeathWithBooster{"ContinueAfterDeathWithBooster"};
inline const ShopItemIdentifier ShopItemIdentifier::ExtraLives{"ShopItemExtraLives"};
inline const ShopItemIdentifier ShopItemIdentifier::UnlockGate{"ShopItemUnlockGate"};
inline const ShopItemIdentifier ShopItemIdentifier::SkipWaitDailyQuest{"ShopItemSkipWaitDailyQuest"};
inline const ShopItemIdentifier ShopItemIdentifier::SkipPlayDailyQuest{"ShopItemSkipPlayDailyQuest"};
inline const ShopItemIdentifier ShopItemIdentifier::Freebie{"ShopItemFreebie"};
inline const ShopItemIdentifier ShopItemIdentifier::FillBlue{"ShopItemFillBlue"};
inline const ShopItemIdentifier ShopItemIdentifier::FillRed{"ShopItemFillRed"};
inline const ShopItemIdentifier ShopItemIdentifier::FillGreen{"ShopItemFillGreen"};
inline const ShopItemIdentifier ShopItemIdentifier::FillYellow{"ShopItemFillYellow"};
inline const ShopItemIdentifier ShopItemIdentifier::CoinPack5{"ShopItemCoinPack5"};
inline const ShopItemIdentifier ShopItemIdentifier::CoinPack5New{"ShopItemNewPackOfCoins5"};
inline const ShopItemIdentifier ShopItemIdentifier::Vip{"ShopItemVip"};
inline const ShopItemIdentifier ShopItemIdentifier::PiggyBankOpen{"PiggyBankOpen"};
inline const ShopItemIdentifier ShopItemIdentifier::PiggyBankOffer{"PiggyBankOffer"};

// An entry of the catalogue. Its type is also the cause of what is spent and given for it.
struct ShopItem {
    std::string Type;
    std::string IAPIdentifier;  // of the product that is sold for money, without its prefix; empty for what costs coins
    int CurrencyPrice = 0;      // coins
    std::string CustomTag;      // words by which modules find theirs
    std::vector<ItemAmount> Rewards;

    int Amount(InventoryItem item) const { return ItemPackageExtensions::GetAmount(Rewards, item); }
    int CoinAmount() const { return Amount(InventoryItem::Coin); }

    // What the store knows it by. Empty for what costs coins.
    std::string FullIAPIdentifier() const {
        return InAppPurchase::InAppProductVantrelInfo::FullIdentifier(IAPIdentifier);
    }
    // The product that is sold for money. Null for items that cost coins, or that aren't for sale now.
    std::shared_ptr<const InAppPurchase::InAppProduct> GetInAppProduct(const InAppPurchase::IProducts& products) const {
        return products.GetProductFromIdentifier(FullIAPIdentifier());
    }
    std::string FormattedPricePreferIAP(const InAppPurchase::IProducts& products) const;  // "-" without a product
    double CalculatePricePerItem(const InAppPurchase::IProducts& products) const;         // in money, or else in coins

    static void Describe(auto& type) {
        type.Json("Identifier", &ShopItem::Type)
            .Json("IAPIdentifier", &ShopItem::IAPIdentifier)
            .Json("CurrencyPrice", &ShopItem::CurrencyPrice);
        type.Json("Tag", &ShopItem::CustomTag).Json("InventoryItems", &ShopItem::Rewards);
    }
};

// What players see of it: one asset an item, named like it, in assets/Resources/ShopItemMetaData.
class ShopItemMetaData final : public Asset {
public:
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("title", &ShopItemMetaData::title)
            .Field("description", &ShopItemMetaData::description);
        type.Field("imageSpriteName", &ShopItemMetaData::imageSpriteName)
            .Field("buyButtonText", &ShopItemMetaData::buyButtonText);
    }

    std::string Title() const { return title.empty() ? Name() : title; }
    std::string Description() const { return description.empty() ? "Description of " + Title() : description; }

    std::string title, description, imageSpriteName, buyButtonText = "Buy";  // texts to be translated
};
