#pragma once

#include "shop/IShopManager.h"

// Gives game items that belong into the inventory, as if the shop had sold them, and those that the shop itself has
// sold.
class InventorySupportedGameItems final : public ISupportedGameItems {
public:
    explicit InventorySupportedGameItems(std::shared_ptr<IShopManager> shop) : shop(std::move(shop)) {}

    bool IsItemSupported(const GameItem& item) const override {
        return item.ItemType == "Inventory" || item.ItemType == "ShopItem";
    }
    void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>& info) override {
        std::optional<InAppPurchase::PurchaseEventData> payment;
        if (info && info->Transaction)
            payment = {{}, info->SessionId, *info->Transaction, InAppPurchase::PurchaseStatus::Succeeded};
        std::optional<ShopItem> sold;
        std::vector<ItemAmount> rewards;
        for (const GameItem& item : items) {
            if (item.ItemType == "Inventory") rewards.push_back({InventoryItem(item.ItemId), item.Amount});
            if (item.ItemType == "ShopItem")
                sold = shop->GetShopItem(item.ItemId).value_or(ShopItem{.Type = item.ItemId});
        }
        if (!sold && rewards.empty()) return;
        ShopItem bought = sold.value_or(ShopItem{.Type = info ? info->AnalyticsTag : ""});
        // The catalogue may have changed since the player paid.
        if (!rewards.empty()) bought.Rewards = std::move(rewards);
        shop->HandleShopItemBought(bought, payment);
    }

private:
    std::shared_ptr<IShopManager> shop;
};
