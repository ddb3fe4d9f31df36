/*
 * Works out an item's prices, from the store's product if there is one.
 */
#include "shop/ShopItem.h"

#include <algorithm>

std::string ShopItem::FormattedPricePreferIAP(const InAppPurchase::IProducts& products) const {
    const auto product = GetInAppProduct(products);
    return product ? product->FormattedPrice() : "-";
}

double ShopItem::CalculatePricePerItem(const InAppPurchase::IProducts& products) const {
    // 64 bits, so that adding up large amounts can't overflow.
    std::int64_t count = 0;
    for (const ItemAmount& reward : Rewards) count += reward.Amount;
    const auto product = GetInAppProduct(products);
    // 90 coins for 3 boosters make 30. Without rewards the whole price counts as that of one
    // piece.
    return (product ? product->VantrelInfo.Price : CurrencyPrice) / static_cast<double>(count == 0 ? 1 : count);
}
