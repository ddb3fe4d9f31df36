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

    // Changes all of these amounts at once, before any listener is told. They stay between 0 and the greatest int, so a
    // caller who must not take more than there is has to look first.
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

    // With this begin the ids of presents from the help desk. They can't be earned again, so they stay his like what he
    // has paid for, when an older game takes the place of his.
    static constexpr std::string_view fromHelpDesk = "support/";

    // Adds what each player gets only once, such as the prize of an event. When he has had the present with this id,
    // nothing is added and the result is false. If two devices add it before they hear of each other, it counts once as
    // soon as they do, together with its price, which is a negative amount. For presents that a server gives to the
    // first who asks, see PresentClaims.
    bool AddPresent(const std::string& id, const std::vector<ItemAmount>& items, const std::string& cause) {
        if (HadPresent(id)) return false;
        NotePresent(id, items);
        Add(items, cause);
        return true;
    }
    virtual bool HadPresent(const std::string& id) const = 0;  // on this device, or on another one that it has heard of
    // Notes a present whose items the caller adds himself in this step, as the shop does. The next save stores the
    // note: so note it first, or save afterwards.
    virtual void NotePresent(const std::string& id, const std::vector<ItemAmount>& items) = 0;
    // Forgets one that this player never had: another one had it, with whose game he begins. The next save stores that.
    virtual void ForgetPresent(const std::string& id) = 0;
};

// How an item is shown, even one without a description.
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
