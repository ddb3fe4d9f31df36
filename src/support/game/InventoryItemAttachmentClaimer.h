#pragma once

#include "inventory/IInventoryManager.h"
#include "support/Attachments.h"

namespace UserSupport {

class InventoryItemAttachmentClaimer final : public IAttachmentClaimer {
public:
    explicit InventoryItemAttachmentClaimer(std::shared_ptr<IInventoryManager> inventory)
        : inventory(std::move(inventory)) {}

    std::vector<InventoryItem> GetSupportedAttachments() const override {
        return {InventoryItem::Coin,
                InventoryItem::BoosterRainbowBubble,
                InventoryItem::BoosterSuperQueue,
                InventoryItem::BoosterFinalPower,
                InventoryItem::BoosterShield,
                InventoryItem::BoosterSuperAim,
                InventoryItem::BoosterExtraMoves,
                InventoryItem::TicketBronze,
                InventoryItem::TicketSilver,
                InventoryItem::TicketGold,
                InventoryItem::UnlimitedLives,
                InventoryItem::BoosterSuperQueue_Unlimited,
                InventoryItem::BoosterShield_Unlimited,
                InventoryItem::BoosterSuperAim_Unlimited};
    }
    std::optional<std::vector<ItemAmount>> ClaimAttachments(const std::vector<ItemAmount>& gifts) override {
        inventory->Add(gifts, "UserSupport");
        return gifts;
    }

private:
    std::shared_ptr<IInventoryManager> inventory;
};

}  // namespace UserSupport
