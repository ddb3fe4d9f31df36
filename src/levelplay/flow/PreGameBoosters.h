#pragma once

#include <optional>
#include <vector>

#include "inventory/InventoryItem.h"
#include "levelplay/session/BoosterInfo.h"

// What the player chose before a level, on its way from the view that asks to the level that begins.
class IPreGameBoosters {
public:
    virtual ~IPreGameBoosters() = default;
    // chosen for the player in the next view before a level
    std::optional<std::vector<InventoryItem>> AutoSelectedBoosters;
    virtual const std::vector<BoosterInfo>& GetPreGameSelectedBoosters() const = 0;
    virtual void SetPreGameBoosters(std::vector<BoosterInfo> boosters) = 0;
    virtual bool ShouldUseSuperAimMonocular() const = 0;
};
