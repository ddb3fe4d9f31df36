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
    // In the step in which it was paid. Whoever gives more than the inventory can hold does it now, so that nobody pays
    // for nothing when the game is closed in the middle.
    GuardedEvent<const ShopItem&> ShopItemBought;

    // What is for sale: whole items of the catalogue. By the identifier of its product also one that isn't, since it
    // may be paid for already.
    virtual std::optional<ShopItem> GetShopItem(ShopItemIdentifier item) const = 0;
    virtual std::optional<ShopItem> GetShopItemFromFullIapIdentifier(std::string_view identifier) const = 0;
    virtual std::vector<ShopItem> ShopItemsWithCustomTag(std::string_view tag) const = 0;
    // Those that are sold for money, and hold some of it.
    virtual std::vector<ShopItem> ShopItemsWithIAPForItems(InventoryItem item) const = 0;
    // What sells one thing needs no words and no picture of its own: those of the thing will do.
    virtual std::shared_ptr<ShopItemMetaData> GetMetaDataForShopItem(const ShopItem& item) const {
        return GetMetaData(ShopItemIdentifier(item.Type));
    }

    // Offers coins to who has too few, takes the price, gives the goods, and says whether all that went well. It always
    // answers: while another purchase runs, with no. The coins fly to the object. The test is asked before they are
    // spent: whether there is no reason any more to buy.
    virtual void TrySpendCoins(ShopItemIdentifier item, Handle<SceneObject> target,
                               std::function<void(bool)> onComplete, std::function<bool()> isObsolete = {}) = 0;
    virtual bool IsSpendingCoins() const = 0;  // for one purchase or another
    // The same for goods that the buyer gives himself: he does so in `give`, which is called as the coins are spent.
    virtual Routine PurchaseForCoins(ShopItem item, Handle<SceneObject> target, Callback give,
                                     EnumeratorResult<bool> wasBought, std::function<bool()> isObsolete = {}) = 0;

    // Gives what a product stands for in the catalogue. For whoever has just bought one, in the same step.
    virtual void HandleIapSuccess(const InAppPurchase::InAppProduct& product,
                                  const InAppPurchase::PurchaseResult& result) = 0;
    // Gives an item that was paid for, with money if there is such a purchase.
    virtual void HandleShopItemBought(const ShopItem& item,
                                      const std::optional<InAppPurchase::PurchaseEventData>& purchase = {}) = 0;
};

// Opens the shop's own views.
class IShopViewHelper {
public:
    virtual ~IShopViewHelper() = default;
    // Sells coins, to who needs so many.
    virtual void ShowShopView(int neededCoins) = 0;
    virtual Routine ShowShopViewAndWait(int neededCoins) = 0;
    // Sells one item for coins, and tells whether it was bought.
    virtual void ShowBuyItemView(ShopItemIdentifier item, std::function<void(bool)> onComplete) = 0;
    virtual Routine ShowBuyItemViewAndWait(ShopItemIdentifier item, std::function<void(bool)> onComplete) = 0;
};
