#pragma once

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "inventory/InventoryItemMetaData.h"

// Whether a line of a planned reward gives something that there is.
inline bool IsSoundReward(const ItemAmount& reward) {
    const std::string& name = reward.ItemId.Text();
    if (Resources::Load<InventoryItemMetaData>("InventoryMetaData/" + name)) return reward.Amount > 0;
    Log::Warning("there is no item '{}'", name);
    return false;
}
