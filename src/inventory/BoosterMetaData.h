#pragma once

#include "inventory/InventoryItemMetaData.h"

// What makes an item a booster: something that players use in a level.
class BoosterMetaData final : public InventoryItemMetaData {
public:
    static void Describe(auto& type) {
        type.template Extends<InventoryItemMetaData>().Field("unlockAtLevelIndex",
                                                             &BoosterMetaData::unlockAtLevelIndex);
    }

    int unlockAtLevelIndex = 0;  // of the main map, which begins with 0
};
