#pragma once

#include "shop/IShopManager.h"

// Gives game items that belong into the inventory, as if the shop had sold them.
class InventorySupportedGameItems final : public ISupportedGameItems {
public:
    explicit InventorySupportedGameItems(std::shared_ptr<IShopManager> shop) : shop(std::move(shop)) {}

    bool IsItemSupported(const GameItem& item) const override { return item.ItemType == "Inventory"; }
    void GiveItems(const std::vector<GameItem>& items, const std::optional<PurchaseInfoDto>& info) override {
        ShopItem bought;
        for (const GameItem& item : items)
            if (IsItemSupported(item)) bought.Rewards.push_back({InventoryItem(item.ItemId), item.Amount});
        if (bought.Rewards.empty()) return;
        if (info) bought.Type = info->AnalyticsTag;
        if (!info || !info->Transaction) return shop->HandleShopItemBought(bought);
        shop->HandleShopItemBought(
            bought, InAppPurchase::PurchaseEventData{
                        {}, info->SessionId, *info->Transaction, InAppPurchase::PurchaseStatus::Succeeded});
    }

private:
    std::shared_ptr<IShopManager> shop;
};
