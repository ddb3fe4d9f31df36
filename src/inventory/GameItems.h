// Goods that reach the game from outside: bought for money, or sent by somebody. Each module that can give some of them
// registers here.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "runtime/Fiber.h"

struct GameItem {
    std::string ItemType;  // which module gives it: "Inventory", "season-pass"
    std::string ItemId;
    int Amount = 0;

    static void Describe(auto& type) {
        type.Json("itemType", &GameItem::ItemType).Json("itemId", &GameItem::ItemId).Json("amount", &GameItem::Amount);
    }
};

// What a store says of a payment.
struct TransactionData {
    std::string Id, Receipt, Signature, OrderId;
    std::string Info;  // all of it as text, for reports
};

struct PurchaseInfoDto {
    std::string AnalyticsTag;  // the cause of what is given
    std::optional<TransactionData> Transaction;
    std::string SessionId;
};

class ISupportedGameItems {
public:
    virtual ~ISupportedGameItems() = default;
    virtual bool IsItemSupported(const GameItem& item) const = 0;
    // Gives the items that it supports, and ignores the others. `info` describes the purchase, and is empty when
    // nothing was bought.
    virtual void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>& info) = 0;
};

class ISupportedGameItemsRegistry {
public:
    virtual ~ISupportedGameItemsRegistry() = default;
    virtual void RegisterSupportedGameItems(std::shared_ptr<ISupportedGameItems> handler) = 0;
    // Items that nobody supports are reported to analytics. One that two support is given twice.
    virtual void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>& info,
                           Place place = Place::current()) = 0;
};
