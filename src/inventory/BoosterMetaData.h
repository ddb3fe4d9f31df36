#pragma once

#include "engine/assets/Resources.h"
#include "inventory/InventoryItemMetaData.h"

// What makes an item a booster: something that players use in a level.
class BoosterMetaData final : public InventoryItemMetaData {
public:
    static void Describe(auto& type) {
        type.template Extends<InventoryItemMetaData>()
            .Field("unlockAtLevelIndex", &BoosterMetaData::unlockAtLevelIndex)
            .Field("logicPrefab", &BoosterMetaData::logicPrefab)
            .Field("isInBar", &BoosterMetaData::isInBar)
            .Field("isThrownAsBall", &BoosterMetaData::isThrownAsBall);
        type.Field("preGameShopItem", &BoosterMetaData::preGameShopItem)
            .Field("inGameShopItem", &BoosterMetaData::inGameShopItem);
    }

    // Null for an item that is no booster.
    static std::shared_ptr<BoosterMetaData> Of(const InventoryItem& item) {
        return Resources::Load<BoosterMetaData>("InventoryMetaData/" + item.Text());
    }

    int unlockAtLevelIndex = 0;   // of the main map, which begins with 0
    std::string logicPrefab;      // the path of the template that does its work; loaded when it is used
    bool isInBar = false;         // players use it in the level; QXDLevelStartView names those to choose before it
    bool isThrownAsBall = false;  // it lies in the cannon as the next shot
    std::string preGameShopItem, inGameShopItem;  // what the shop sells it as, before a level and in it
};
