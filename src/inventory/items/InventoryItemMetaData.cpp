#include "inventory/InventoryItemMetaData.h"

#include "base/Text.h"
#include "inventory/IInventoryManager.h"
#include "platform/L.h"
#include "ui/UISprite.h"

namespace {

std::string Fill(std::string_view pattern, int number) { return Text::Fill(L::Get(pattern), {std::to_string(number)}); }

std::string FormatDuration(int seconds) {
    std::string text;
    if (seconds >= 3600) text += Fill("{0}h", seconds / 3600);
    if (seconds % 3600 >= 60) text += Fill("{0}m", seconds % 3600 / 60);
    if (seconds % 60 >= 1) text += Fill("{0}s", seconds % 60);
    return text;
}

}  // namespace

void InventoryItemMetaData::ConfigureSprite(UISprite& sprite) const {
    sprite.SetAtlas(iconAtlas);
    sprite.SetSpriteName(iconSpriteName);
}

std::string InventoryItemMetaData::FormattedQuantity(int amount) const {
    if (amount == 0) return {};
    return quantityFormat == QuantityFormat::Seconds ? FormatDuration(amount) : Fill("x{0}", amount);
}

void InventoryDisplayHelper::SetSpriteForItem(UISprite& sprite, InventoryItem item) const {
    const auto metaData = inventory.GetMetaData(item);
    if (metaData)
        metaData->ConfigureSprite(sprite);
    else
        sprite.SetSpriteName({});
    sprite.Set(&UISprite::mKeepAspect, true);
}

std::string InventoryDisplayHelper::GetFormattedQuantity(const ItemAmount& amount) const {
    const auto metaData = inventory.GetMetaData(amount.ItemId);
    return metaData ? metaData->FormattedQuantity(amount.Amount)
                    : InventoryItemMetaData().FormattedQuantity(amount.Amount);
}
