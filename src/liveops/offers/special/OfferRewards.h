// What offers can hold, and how their rewards look.
#pragma once

#include <string>
#include <vector>

#include "inventory/InventoryItem.h"
#include "runtime/Routine.h"

namespace OfferRewards {

bool IsCoinItem(const ItemAmount& reward);
bool IsItemSupported(const ItemAmount& reward);                               // coins, boosters and endless lives
std::string GetFormattedCoinsAmount(const std::vector<ItemAmount>& rewards);  // "[C] 1 000", of the first coins

// Shows rewards that the player has already, and ends when they are where he keeps them.
Routine AnimateClaimingRewards(std::vector<ItemAmount> rewards);

}  // namespace OfferRewards
