#include <algorithm>

#include "base/Log.h"
#include "runtime/FiberCtrl.h"
#include "shop/ShopConfig.h"
#include "shop/ShopManagerSystemBuilder.h"

namespace {

class ShopManager final : public ManagerWithMetaData<IShopManager>, public std::enable_shared_from_this<ShopManager> {
public:
    ShopManager(std::shared_ptr<IShopManagerInterface> game, std::shared_ptr<IInventoryManager> inventory,
                std::shared_ptr<IConfigurationManager> configuration)
        : ManagerWithMetaData("ShopItemMetaData"),
          game(std::move(game)),
          inventory(std::move(inventory)),
          configuration(std::move(configuration)) {}

    std::optional<ShopItem> GetShopItem(ShopItemIdentifier item) const override {
        const auto config = configuration->GetConfig<ShopConfig>();
        const auto found = std::ranges::find(config->ShopItems, item.Text(), &ShopItem::Type);
        return found == config->ShopItems.end() ? std::nullopt : std::optional(*found);
    }

    void TrySpendCoins(ShopItemIdentifier item, Handle<SceneObject> target, std::function<void(bool)> onComplete,
                       std::function<bool()> isObsolete) override {
        const auto offered = GetShopItem(item);
        if (!offered) Log::Error("the shop has no '{}'", item.Text());
        if (!offered || isSpendingCoins) return onComplete(false);
        FiberCtrl::Pool().Run(Buy(*offered, target, std::move(onComplete), std::move(isObsolete)), true);
    }

private:
    Routine Buy(ShopItem item, Handle<SceneObject> target, std::function<void(bool)> onComplete,
                std::function<bool()> isObsolete) {
        const EnumeratorResult<bool> wasBought;
        co_yield Purchase(std::move(item), target, std::move(isObsolete), wasBought);
        onComplete(wasBought.value);  // who is told may buy something else at once
    }

    Routine Purchase(ShopItem item, Handle<SceneObject> target, std::function<bool()> isObsolete,
                     EnumeratorResult<bool> wasBought) {
        const auto self = shared_from_this();
        isSpendingCoins = true;
        co_yield OnExit{[self] { self->isSpendingCoins = false; }};
        if (!CanAfford(item)) co_yield game->TrySpendingCoins(false, item, target);
        if (!CanAfford(item) || (isObsolete && isObsolete())) co_return;
        SpendAndGive(item);
        wasBought.value = true;
        co_yield game->TrySpendingCoins(true, item, target);
    }

    // All in one step, so that the disk never holds one without the other.
    void SpendAndGive(const ShopItem& item) {
        inventory->ConsumeCoins(std::max(item.CurrencyPrice, 0), item.Type);
        for (const auto& [reward, amount] : item.Rewards) inventory->Add(reward, amount, item.Type);
        ShopItemBought.Raise(item);
    }

    bool CanAfford(const ShopItem& item) const { return inventory->Coins() >= item.CurrencyPrice; }

    std::shared_ptr<IShopManagerInterface> game;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IConfigurationManager> configuration;
    bool isSpendingCoins = false;
};

}  // namespace

ShopManagerSystem ShopManagerSystemBuilder::Build() {
    const auto& [game, inventory, configuration] = needed;
    return {std::make_shared<ShopManager>(game, inventory, configuration)};
}
