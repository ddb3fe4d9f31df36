#pragma once

#include "shop/IShopManager.h"

// For tests: a shop that has everything, and answers when the test wants it to.
struct PretendShop final : ManagerWithMetaData<IShopManager> {
    int price = 50;
    std::function<void(bool)> answer;

    PretendShop() : ManagerWithMetaData("ShopItemMetaData") {}
    std::optional<ShopItem> GetShopItem(ShopItemIdentifier item) const override {
        return ShopItem{item.Text(), {}, price};
    }
    void TrySpendCoins(ShopItemIdentifier, Handle<SceneObject>, std::function<void(bool)> onComplete,
                       std::function<bool()> isObsolete) override {
        if (isObsolete && isObsolete()) return onComplete(false);
        answer = std::move(onComplete);
    }
    bool IsSpendingCoins() const override { return false; }

    std::optional<ShopItem> GetShopItemFromFullIapIdentifier(std::string_view) const override { return {}; }
    std::vector<ShopItem> ShopItemsWithCustomTag(std::string_view) const override { return {}; }
    std::vector<ShopItem> ShopItemsWithIAPForItems(InventoryItem) const override { return {}; }
    Routine PurchaseForCoins(ShopItem, Handle<SceneObject>, Callback, EnumeratorResult<bool>,
                             std::function<bool()>) override {
        return {};
    }
    void HandleIapSuccess(const InAppPurchase::InAppProduct&, const InAppPurchase::PurchaseResult&) override {}
    void HandleShopItemBought(const ShopItem&, const std::optional<InAppPurchase::PurchaseEventData>&) override {}
};
