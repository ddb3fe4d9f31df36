#pragma once

#include <string>

// A booster that the player takes into a level.
struct BoosterInfo {
    std::string id;
    bool isFree = false, isUnlimited = false, isSelected = false, isPregame = false;
    int inventoryAmount = 0;
};
