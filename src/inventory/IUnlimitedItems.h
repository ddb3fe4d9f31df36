#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "base/Event.h"
#include "inventory/InventoryItem.h"

// Boosters that cost nothing for a while. They are given like other items, as an amount of seconds of their unlimited
// kind, which at once becomes time: it adds up, goes on while the game is closed, and leaves nothing in the inventory.
class IUnlimitedItems {
public:
    virtual ~IUnlimitedItems() = default;
    Event<InventoryItem> unlimitedItemActivated, timeExpired;  // with the unlimited kind

    // Of the plain booster.
    virtual int GetTimeLeftInSeconds(InventoryItem item) const = 0;
    bool HasUnlimitedTime(InventoryItem item) const { return GetTimeLeftInSeconds(item) > 0; }

    virtual bool IsUnlimitedType(InventoryItem item) const = 0;
    virtual InventoryItem GetCorrespondingNonUnlimitedItem(InventoryItem item) const = 0;  // itself, when it is plain
};

// Which items there are of this kind, and what each makes unlimited.
class UnlimitedItemsProvider {
public:
    bool IsUnlimitedType(InventoryItem item) const { return GetCorrespondingNonUnlimitedItem(item) != item; }
    InventoryItem GetCorrespondingNonUnlimitedItem(InventoryItem item) const {
        for (const auto& [unlimited, plain] : items) {
            if (unlimited == item) return plain;
        }
        return item;
    }
    const std::vector<std::pair<InventoryItem, InventoryItem>>& GetItems() const { return items; }

private:
    std::vector<std::pair<InventoryItem, InventoryItem>> items{
        {InventoryItem::BoosterShield_Unlimited, InventoryItem::BoosterShield},
        {InventoryItem::BoosterSuperAim_Unlimited, InventoryItem::BoosterSuperAim},
        {InventoryItem::BoosterSuperQueue_Unlimited, InventoryItem::BoosterSuperQueue}};
};
