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
        ShopItem bought;
        if (info) bought.Type = info->AnalyticsTag;
        for (const GameItem& item : items) {
            if (item.ItemType == "Inventory") bought.Rewards.push_back({InventoryItem(item.ItemId), item.Amount});
            const auto sold = item.ItemType == "ShopItem" ? shop->GetShopItem(item.ItemId) : std::nullopt;
            if (sold) shop->HandleShopItemBought(*sold, payment);
        }
        if (!bought.Rewards.empty()) shop->HandleShopItemBought(bought, payment);
    }

private:
    std::shared_ptr<IShopManager> shop;
};
