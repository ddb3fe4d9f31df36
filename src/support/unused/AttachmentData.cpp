#include "support/unused/AttachmentData.h"

#include <limits>

#include "support/game/InventoryItemAttachmentClaimer.h"

std::vector<AttachmentData> ListAttachments(const IInventoryManager& inventory) {
    std::vector<AttachmentData> all;
    const auto add = [&](InventoryItem item, int maxAmount) {
        const auto metaData = inventory.GetMetaData(item);
        const bool isTime = metaData && metaData->quantityFormat == QuantityFormat::Seconds;
        all.push_back({.gameEnum = item.Text(),
                       .name = metaData ? metaData->title : item.Text(),
                       .maxAmount = isTime ? 86400 : maxAmount,
                       .type = isTime ? "time" : "number"});
    };
    add(InventoryItem::SeasonPassTicket, 1);
    add(InventoryItem::SeasonPassPoints, std::numeric_limits<int>::max());
    for (const InventoryItem& item : UserSupport::InventoryItemAttachmentClaimer({}).GetSupportedAttachments())
        add(item, item == InventoryItem::Coin ? 15000 : 500);
    return all;
}
