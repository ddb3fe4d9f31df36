#pragma once

#include <memory>
#include <string>
#include <vector>

#include "shop/ShopItem.h"

enum class ShopItemType { CoinPack, BundlePack };

// An entry of the shop's list.
struct ShopViewItemData {
    ::ShopItem ShopItem;
    std::shared_ptr<ShopItemMetaData> MetaData;  // null for an item that nobody has described
    ShopItemType Type = ShopItemType::CoinPack;
    std::string FormattedPrice;
    bool IsForSale = false;     // the store has its product
    bool CostsNothing = false;  // true when nothing is charged, whatever the price
    bool IsMostPopular = false, IsBestValue = false;
    // The shelves with the same number have a common headline; counts from 0, and is -1 without headlines.
    int Tier = -1;
};

// What the shop lists, and in which order.
namespace ShopItemOrder {

bool IsBundlePack(const ShopItem& item);
bool IsCoinPack(const ShopItem& item);

// Sorts the items into five tiers, each with a pack and a bundle. With `showBundlesFirst` all bundles, or those in
// `filteredItems`, stand above the packs.
std::vector<ShopViewItemData> Sort(std::vector<ShopViewItemData> allItems, bool showBundlesFirst, bool showAllItems,
                                   const std::vector<std::string>& filteredItems);

}  // namespace ShopItemOrder
