#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/GuardedEvent.h"
#include "inventory/InventoryItem.h"
#include "inventory/InventoryItemMetaData.h"
#include "runtime/ManagerWithMetaData.h"

// One change of an amount, as it really took place.
struct ItemChangeInfo {
    InventoryItem Item;
    int ChangeByAmount = 0;
    // For analytics: the product that was bought, or what else it came from or went into. Without one the change isn't
    // reported.
    std::optional<std::string> ProductOrCause = {};
    std::optional<std::string> PurchaseSessionId = {}, TransactionId = {};  // of a purchase for money
};

// What the player owns. Rewards are added here first and shown afterwards, so that none is lost.
class IInventoryManager : public IManagerWithMetaData<InventoryItem, InventoryItemMetaData> {
public:
    // After the change was saved. A listener may change amounts itself: those who joined later hear of that first.
    GuardedEvent<const ItemChangeInfo&> inventoryChanged;
    GuardedEvent<InventoryItem> inventoryReserveChanged;

    virtual int GetAmount(InventoryItem item) const = 0;  // without the reserved ones
    int Lives() const { return GetAmount(InventoryItem::Life); }
    int Coins() const { return GetAmount(InventoryItem::Coin); }

    // The one way in which amounts change: all of these at once, before anybody is told. They stay between 0 and the
    // greatest int: whoever must not take more than there is looks first.
    virtual void ChangeAmounts(std::vector<ItemChangeInfo> changes) = 0;
    virtual void SetAmount(InventoryItem item, int newAmount, std::optional<std::string> cause) = 0;

    void ChangeAmount(ItemChangeInfo change) { ChangeAmounts({std::move(change)}); }
    void Add(InventoryItem item, int amount, std::optional<std::string> cause) {
        ChangeAmount({item, amount, std::move(cause)});
    }
    // Adds several items. With a purchase session and a transaction they count as paid for.
    void Add(const std::vector<ItemAmount>& items, const std::string& cause,
             const std::optional<std::string>& purchaseSessionId = {},
             const std::optional<std::string>& transactionId = {}) {
        std::vector<ItemChangeInfo> changes;
        for (const auto& [item, amount] : items)
            changes.push_back({item, amount, cause, purchaseSessionId, transactionId});
        ChangeAmounts(std::move(changes));
    }
    void Consume(InventoryItem item, int amount, std::optional<std::string> cause) {
        ChangeAmount({item, -amount, std::move(cause)});
    }
    void AddCoins(int amount, std::optional<std::string> cause) { Add(InventoryItem::Coin, amount, std::move(cause)); }
    void ConsumeCoins(int amount, std::optional<std::string> cause) {
        Consume(InventoryItem::Coin, amount, std::move(cause));
    }

    // What each player gets once, such as the prize of an event: nothing, and false, when he has had the one with this
    // id. Two devices may give it while neither hears of the other: it counts once as soon as they do. What it costs is
    // a negative amount, and counts once together with it. What a server gives to whoever asks first is asked for with
    // PresentClaims.
    bool AddPresent(const std::string& id, const std::vector<ItemAmount>& items, const std::string& cause) {
        if (HadPresent(id)) return false;
        NotePresent(id, items);
        Add(items, cause);
        return true;
    }
    virtual bool HadPresent(const std::string& id) const = 0;  // here, or on another device that was heard of
    // For what somebody else adds in this step, such as the shop. The next save stores it: note it first, or save after
    // it.
    virtual void NotePresent(const std::string& id, const std::vector<ItemAmount>& items) = 0;
};

// How an item is shown; also one that nobody has described, which is owned all the same.
class IInventoryDisplayHelper {
public:
    virtual ~IInventoryDisplayHelper() = default;
    virtual void SetSpriteForItem(UISprite& sprite, InventoryItem item) const = 0;
    virtual std::string GetFormattedQuantity(const ItemAmount& amount) const = 0;
};
class InventoryDisplayHelper final : public IInventoryDisplayHelper {
public:
    explicit InventoryDisplayHelper(const IInventoryManager& inventory) : inventory(inventory) {}
    void SetSpriteForItem(UISprite& sprite, InventoryItem item) const override;
    std::string GetFormattedQuantity(const ItemAmount& amount) const override;

private:
    const IInventoryManager& inventory;
};
