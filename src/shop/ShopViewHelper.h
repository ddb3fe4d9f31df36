#pragma once

#include <memory>

#include "inventory/IInventoryManager.h"
#include "shop/IShopManager.h"

// As long as coins aren't sold for money, it tells who lacks them how many are missing, and where they are found.
class ShopViewHelper final : public IShopViewHelper {
public:
    ShopViewHelper(std::shared_ptr<IShopManager> shop, std::shared_ptr<IInventoryManager> inventory)
        : shop(std::move(shop)), inventory(std::move(inventory)) {}

    void ShowShopView(int neededCoins) override;
    Routine ShowShopViewAndWait(int neededCoins) override;
    Routine ShowBuyItemViewAndWait(ShopItemIdentifier item, std::function<void(bool)> onComplete) override;

private:
    std::shared_ptr<IShopManager> shop;
    std::shared_ptr<IInventoryManager> inventory;
};
