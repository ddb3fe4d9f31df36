#include "inventory/InventoryItem.h"

#include <algorithm>

#include "inventory/items/Amounts.h"

const std::vector<InventoryItem>& InventoryItem::All() {
    static const std::vector<InventoryItem> all{BonusDrop,
                                                BoosterRainbowBubble,
                                                BoosterFinalPower,
                                                BoosterExtraMoves,
                                                BoosterSuperQueue,
                                                BoosterShield,
                                                BoosterSuperAim,
                                                BoosterSuperQueue_Unlimited,
                                                BoosterShield_Unlimited,
                                                BoosterSuperAim_Unlimited,
                                                Continue,
                                                UnlimitedLives,
                                                SeasonPassTicket,
                                                SeasonPassPoints,
                                                SeasonPassExtraStages,
                                                Coin,
                                                Life,
                                                TicketBronze,
                                                TicketSilver,
                                                TicketGold,
                                                TournamentLife};
    return all;
}

int ItemPackageExtensions::GetAmount(const std::vector<ItemAmount>& items, InventoryItem item) {
    const auto found = std::ranges::find(items, item, &ItemAmount::ItemId);
    return found == items.end() ? 0 : found->Amount;
}

std::vector<ItemAmount> ItemPackageExtensions::GetMergedItems(const std::vector<ItemAmount>& items) {
    std::vector<ItemAmount> merged;
    for (const ItemAmount& line : items) {
        const auto found = std::ranges::find(merged, line.ItemId, &ItemAmount::ItemId);
        if (found == merged.end())
            merged.push_back(line);
        else
            found->Amount = AddAmounts(found->Amount, line.Amount);
    }
    return merged;
}

std::vector<ItemAmount> ItemPackageExtensions::GetGifts(std::vector<ItemAmount> reward) {
    std::erase_if(reward, [](const ItemAmount& item) { return item.Amount < 1; });
    return reward;
}
