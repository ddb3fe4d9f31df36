/*
 * Finds what the catalogue offers, sells it for coins, and gives what was bought for coins or
 * money. TrySpendCoins looks an item up and starts a fiber, on which PurchaseForCoins takes the
 * coins and calls back to HandleShopItemBought. Purchases for money enter at HandleIapSuccess and
 * end in the same method. The count of running purchases ties this together: PurchaseForCoins
 * holds it up while it runs, and TrySpendCoins refuses as long as it isn't zero.
 */
#include <algorithm>

#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "runtime/FiberCtrl.h"
#include "shop/ShopConfig.h"
#include "shop/ShopManagerSystemBuilder.h"

namespace {

using namespace InAppPurchase;

class ShopManager final : public ManagerWithMetaData<IShopManager>, public std::enable_shared_from_this<ShopManager> {
public:
    ShopManager(std::shared_ptr<IShopManagerInterface> game, std::shared_ptr<IUserSettings> settings,
                std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<IConfigurationManager> configuration)
        : ManagerWithMetaData("ShopItemMetaData"),
          game(std::move(game)),
          settings(std::move(settings)),
          inventory(std::move(inventory)),
          configuration(std::move(configuration)) {}

    std::optional<ShopItem> GetShopItem(ShopItemIdentifier item) const override {
        // If a name occurs twice, the first entry that is whole wins.
        return First([&](const ShopItem& offered) { return offered.Type == item.Text() && IsWhole(offered); });
    }
    std::optional<ShopItem> GetShopItemFromFullIapIdentifier(std::string_view identifier) const override {
        if (identifier.empty()) return {};  // items that cost coins have no identifier, and must not be found
        // Doesn't ask whether the bundle is whole, unlike the other searches: what has been paid
        // for must be found even when it can no longer be offered.
        return First([&](const ShopItem& offered) { return offered.FullIAPIdentifier() == identifier; });
    }
    std::vector<ShopItem> ShopItemsWithCustomTag(std::string_view tag) const override {
        // Finds parts of words too: "half" would match "halfprice", and an empty tag matches every
        // item.
        return All([&](const ShopItem& offered) { return offered.CustomTag.contains(tag); });
    }
    std::vector<ShopItem> ShopItemsWithIAPForItems(InventoryItem item) const override {
        return All([&](const ShopItem& offered) { return !offered.IAPIdentifier.empty() && offered.Amount(item) > 0; });
    }

    std::shared_ptr<ShopItemMetaData> GetMetaDataForShopItem(const ShopItem& item) const override {
        // An item with texts of its own keeps them, and a bundle of several things can't borrow
        // those of one. Only a single reward without its own texts is shown like the thing in the
        // inventory.
        if (GetAllMetaData().contains(item.Type) || item.Rewards.size() != 1)
            return IShopManager::GetMetaDataForShopItem(item);
        const auto thing = inventory->GetMetaData(item.Rewards.front().ItemId);
        if (!thing) return nullptr;
        const auto metaData = std::make_shared<ShopItemMetaData>();
        metaData->title = thing->title;
        metaData->description = thing->description;
        metaData->imageSpriteName = thing->iconSpriteName;
        return metaData;
    }

    void TrySpendCoins(ShopItemIdentifier item, Handle<SceneObject> target, std::function<void(bool)> onComplete,
                       std::function<bool()> isObsolete) override {
        const auto offered = GetShopItem(item);
        if (!offered) Log::Error("the shop has no '{}'", item.Text());
        // Here the callback runs before this method returns, so callers must be ready for an
        // answer at once.
        if (!offered || IsSpendingCoins()) return onComplete(false);
        FiberCtrl::Pool().Run(Buy(*offered, target, std::move(onComplete), std::move(isObsolete)), true);
    }

    bool IsSpendingCoins() const override { return purchases > 0; }

    Routine PurchaseForCoins(ShopItem item, Handle<SceneObject> target, Callback give, EnumeratorResult<bool> wasBought,
                             std::function<bool()> isObsolete) override {
        // Keeps the manager alive while the fiber waits for the player.
        const auto self = shared_from_this();
        ++purchases;
        // Set up before the first wait, so that the count also goes down when the purchase ends
        // without a sale. Otherwise the shop would refuse every later TrySpendCoins.
        co_yield OnExit{[self] { --self->purchases; }};
        if (!CanAfford(item)) co_yield game->TrySpendingCoins(false, item, target);
        // Asks again, since the player may have got coins during the wait: with 50 coins and a
        // price of 90, 40 more are enough. Whether the purchase is obsolete is asked last, right
        // before paying.
        if (!CanAfford(item) || (isObsolete && isObsolete())) co_return;
        // The coins are spent and the goods are given in the same step, so the disk never contains only one of both.
        inventory->ConsumeCoins(std::max(item.CurrencyPrice, 0), item.Type);
        // The count is still up here, so a listener that calls TrySpendCoins from within is
        // refused.
        give();
        wasBought.value = true;
        // Only shows what has already happened. The caller goes on when the coins have arrived.
        co_yield game->TrySpendingCoins(true, item, target);
    }

    void HandleIapSuccess(const InAppProduct& product, const PurchaseResult& result) override {
        const std::string identifier = product.Identifier();
        if (const auto item = GetShopItemFromFullIapIdentifier(identifier))
            HandleShopItemBought(
                *item, PurchaseEventData{identifier, result.SessionId, result.TransactionData, result.Status});
        else
            Log::Error("'{}' was bought, and the shop has nothing for it", identifier);
    }

    // Coin purchases come without purchase data. For money, the session and transaction go to the
    // inventory with the rewards.
    void HandleShopItemBought(const ShopItem& item, const std::optional<PurchaseEventData>& purchase) override {
        if (purchase)
            inventory->Add(item.Rewards, item.Type, purchase->SessionId, purchase->TransactionData.Id);
        else
            inventory->Add(item.Rewards, item.Type);
        // Listeners find the rewards already in the inventory, and what they change themselves is
        // still saved below.
        ShopItemBought.Raise(item);
        settings->SaveLocalSettings();
        settings->SyncUserSettings();
    }

private:
    Routine Buy(ShopItem item, Handle<SceneObject> target, std::function<void(bool)> onComplete,
                std::function<bool()> isObsolete) {
        // The copy that PurchaseForCoins gets shares its value with this one. It stays false if
        // nothing was sold.
        const EnumeratorResult<bool> wasBought;
        // The callback holds its own copy of the item, so the player gets what was offered at the
        // start even if the catalogue changes while he decides.
        co_yield PurchaseForCoins(
            item, target, [self = shared_from_this(), item] { self->HandleShopItemBought(item, {}); }, wasBought,
            std::move(isObsolete));
        onComplete(wasBought.value);  // the callback may start another purchase at once
    }

    // Exactly enough is enough. A price of zero or less can be paid without any coins.
    bool CanAfford(const ShopItem& item) const { return inventory->Coins() >= item.CurrencyPrice; }

    // Whether all parts of the bundle can be given. Otherwise it must not be sold. The log tells of items that nobody
    // knows.
    bool IsWhole(const ShopItem& item) const {
        // An item without rewards passes, as extra lives do in catalogues that list none for them.
        // The absent name is ruled out before the inventory is asked for it.
        return std::ranges::all_of(item.Rewards, [this](const ItemAmount& part) {
            return part.Amount > 0 && !part.ItemId.IsAbsent() && inventory->GetMetaData(part.ItemId);
        });
    }

    // The catalogue may change at any time.
    std::optional<ShopItem> First(const std::predicate<const ShopItem&> auto& isMeant) const {
        // Holds the configuration during the search and returns a copy, so the result outlives a
        // change of the catalogue.
        const auto config = configuration->GetConfig<ShopConfig>();
        const auto found = std::ranges::find_if(config->ShopItems, isMeant);
        return found == config->ShopItems.end() ? std::nullopt : std::optional(*found);
    }
    std::vector<ShopItem> All(const std::predicate<const ShopItem&> auto& isMeant) const {
        std::vector<ShopItem> items = configuration->GetConfig<ShopConfig>()->ShopItems;
        // Works on a copy and keeps the catalogue's order. Items that aren't meant are dropped
        // before their parts are checked.
        std::erase_if(items, [&](const ShopItem& item) { return !isMeant(item) || !IsWhole(item); });
        return items;
    }

    std::shared_ptr<IShopManagerInterface> game;
    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IConfigurationManager> configuration;
    int purchases = 0;  // how many purchases are running
};

}  // namespace

ShopManagerSystem ShopManagerSystemBuilder::Build() {
    // Unpacked by position, so the names must follow the order in which the builder's declaration
    // lists its needs.
    const auto& [game, settings, inventory, configuration] = needed;
    return {std::make_shared<ShopManager>(game, settings, inventory, configuration)};
}
template BuilderInfo BuilderOf<ShopManagerSystemBuilder>();
