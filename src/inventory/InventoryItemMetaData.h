#pragma once

#include <memory>
#include <string>

#include "engine/assets/Asset.h"
#include "inventory/InventoryItem.h"
#include "ui/UIAtlas.h"

class UISprite;

enum class QuantityFormat : int { Units = 0, Seconds = 1 };

// What players see of an item: one asset an item, named like it, in assets/Resources/InventoryMetaData.
class InventoryItemMetaData : public Asset {
public:
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("title", &InventoryItemMetaData::title)
            .Field("description", &InventoryItemMetaData::description);
        type.Field("iconAtlas", &InventoryItemMetaData::iconAtlas)
            .Field("iconSpriteName", &InventoryItemMetaData::iconSpriteName);
        type.Field("quantityFormat", &InventoryItemMetaData::quantityFormat);
    }

    InventoryItem Id() const { return InventoryItem(Name()); }

    virtual void ConfigureSprite(UISprite& sprite) const;  // shows the item's icon
    std::string FormattedQuantity(int amount) const;       // "x5", "1h30m"; nothing for 0

    std::string title, description;  // to be translated
    std::shared_ptr<UIAtlas> iconAtlas;
    std::string iconSpriteName;
    QuantityFormat quantityFormat = QuantityFormat::Units;
};
