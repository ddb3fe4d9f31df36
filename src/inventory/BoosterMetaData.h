#pragma once

#include "inventory/InventoryItemMetaData.h"

// What makes an item a booster: something that players use in a level.
class BoosterMetaData final : public InventoryItemMetaData {
public:
    static void Describe(auto& type) {
        type.template Extends<InventoryItemMetaData>()
            .Field("unlockAtLevelIndex", &BoosterMetaData::unlockAtLevelIndex)
            .Field("logicPrefab", &BoosterMetaData::logicPrefab)
            .Field("isThrownAsBall", &BoosterMetaData::isThrownAsBall);
        type.Field("preGameShopItem", &BoosterMetaData::preGameShopItem)
            .Field("inGameShopItem", &BoosterMetaData::inGameShopItem);
    }

    int unlockAtLevelIndex = 0;   // of the main map, which begins with 0
    std::string logicPrefab;      // the path of the template that does its work; loaded when it is used
    bool isThrownAsBall = false;  // it lies in the cannon as the next shot
    std::string preGameShopItem, inGameShopItem;  // what the shop sells it as, before a level and in it
};
