#include <algorithm>
#include <string_view>

#include "shop/views/ShopViewItemData.h"

namespace {

// The shelves from the top down, two in each tier.
constexpr std::string_view tiers[] = {"ShopItemCoinPack1",   "ShopItemBundlePack1", "ShopItemCoinPack2",
                                      "ShopItemBundlePack2", "ShopItemCoinPack3",   "ShopItemBundlePack3",
                                      "ShopItemCoinPack4",   "ShopItemBundlePack4", "ShopItemNewPackOfCoins5",
                                      "ShopItemBundlePack5"};

std::vector<ShopViewItemData> InTiers(const std::vector<ShopViewItemData>& allItems) {
    std::vector<ShopViewItemData> listed;
    for (int i = 0; const std::string_view name : tiers) {
        const auto found = std::ranges::find_if(allItems, [&](const auto& item) { return item.ShopItem.Type == name; });
        if (found != allItems.end()) listed.push_back(*found), listed.back().Tier = i / 2;
        ++i;
    }
    return listed;
}

}  // namespace

bool ShopItemOrder::IsBundlePack(const ShopItem& item) { return item.Type.contains("BundlePack"); }
bool ShopItemOrder::IsCoinPack(const ShopItem& item) {
    if (item.Type == ShopItemIdentifier::CoinPack5.Text()) return false;
    return item.Type.contains("CoinPack") || item.Type == ShopItemIdentifier::CoinPack5New.Text();
}

std::vector<ShopViewItemData> ShopItemOrder::Sort(std::vector<ShopViewItemData> allItems, bool showBundlesFirst,
                                                  bool showAllItems, const std::vector<std::string>& filteredItems) {
    if (!showBundlesFirst) return InTiers(allItems);
    std::erase_if(allItems, [&](const ShopViewItemData& item) {
        const bool isShown = showAllItems || std::ranges::count(filteredItems, item.ShopItem.Type) > 0;
        return !isShown || !(IsBundlePack(item.ShopItem) || IsCoinPack(item.ShopItem));
    });
    std::ranges::stable_partition(allItems, IsBundlePack, &ShopViewItemData::ShopItem);
    return allItems;
}
