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
    bool CostsNothing = false;  // whatever its price
    bool IsMostPopular = false, IsBestValue = false;
    int Tier = -1;  // of the shelves below one headline, from 0; -1 without headlines
};

// What the shop lists, and in which order.
namespace ShopItemOrder {

bool IsBundlePack(const ShopItem& item);
bool IsCoinPack(const ShopItem& item);

// Five tiers of a pack and a bundle each. Who sees bundles first sees all of them, or those that are asked for, and the
// packs below.
std::vector<ShopViewItemData> Sort(std::vector<ShopViewItemData> allItems, bool showBundlesFirst, bool showAllItems,
                                   const std::vector<std::string>& filteredItems);

}  // namespace ShopItemOrder
