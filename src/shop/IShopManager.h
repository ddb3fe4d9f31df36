#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "base/GuardedEvent.h"
#include "engine/scene/Handle.h"
#include "engine/scene/SceneObject.h"
#include "runtime/ManagerWithMetaData.h"
#include "runtime/Routine.h"
#include "shop/DeferredPurchases.h"
#include "shop/ShopItem.h"

// The catalogue, and what is bought from it.
class IShopManager : public IManagerWithMetaData<ShopItemIdentifier, ShopItemMetaData> {
public:
    // Raised in the step in which the item was paid. Modules that sell more than inventory items give it now, so that
    // the player doesn't lose it when the game is closed.
    GuardedEvent<const ShopItem&> ShopItemBought;

    // These find items that are for sale and whole. Only GetShopItemFromFullIapIdentifier also finds others, since
    // these may have been paid for already.
    virtual std::optional<ShopItem> GetShopItem(ShopItemIdentifier item) const = 0;
    virtual std::optional<ShopItem> GetShopItemFromFullIapIdentifier(std::string_view identifier) const = 0;
    virtual std::vector<ShopItem> ShopItemsWithCustomTag(std::string_view tag) const = 0;
    // The items that are sold for money and contain some of this inventory item.
    virtual std::vector<ShopItem> ShopItemsWithIAPForItems(InventoryItem item) const = 0;
    // The title and picture of an item. If it contains only one thing, it needs none of its own, and those of that
    // thing are used.
    virtual std::shared_ptr<ShopItemMetaData> GetMetaDataForShopItem(const ShopItem& item) const {
        return GetMetaData(ShopItemIdentifier(item.Type));
    }

    // Buys an item for coins, and tells whether that has succeeded. A player who has too few coins is offered some
    // first. `onComplete` is always called, with false while another purchase is running. The coins fly to `target`.
    // `isObsolete` is called before they are spent, and tells whether there is no longer a reason to buy.
    virtual void TrySpendCoins(ShopItemIdentifier item, Handle<SceneObject> target,
                               std::function<void(bool)> onComplete, std::function<bool()> isObsolete = {}) = 0;
    virtual bool IsSpendingCoins() const = 0;  // whether any purchase for coins is running
    // Buys something for coins that the caller gives himself. `give` is called in the step in which the coins are
    // spent.
    virtual Routine PurchaseForCoins(ShopItem item, Handle<SceneObject> target, Callback give,
                                     EnumeratorResult<bool> wasBought, std::function<bool()> isObsolete = {}) = 0;

    // Gives what the catalogue has for a product. Call it in the same step in which the product was paid.
    virtual void HandleIapSuccess(const InAppPurchase::InAppProduct& product,
                                  const InAppPurchase::PurchaseResult& result) = 0;
    // Gives an item that was paid for. `purchase` is set if it was paid with money.
    virtual void HandleShopItemBought(const ShopItem& item,
                                      const std::optional<InAppPurchase::PurchaseEventData>& purchase = {}) = 0;
};

// Opens the shop's own views.
class IShopViewHelper {
public:
    virtual ~IShopViewHelper() = default;
    // Opens the shop for a player who needs this many coins.
    virtual void ShowShopView(int neededCoins) = 0;
    virtual Routine ShowShopViewAndWait(int neededCoins) = 0;
    // Sells one item for coins, and tells whether it was bought.
    virtual void ShowBuyItemView(ShopItemIdentifier item, std::function<void(bool)> onComplete) = 0;
    virtual Routine ShowBuyItemViewAndWait(ShopItemIdentifier item, std::function<void(bool)> onComplete) = 0;
};
