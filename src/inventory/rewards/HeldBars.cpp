#include "inventory/rewards/HeldBars.h"

#include <algorithm>

#include "inventory/InventoryManager.h"
#include "inventory/items/Amounts.h"
#include "ui/UIViewManager.h"

HeldBars::HeldBars(UIView& user, const std::vector<ItemAmount>& rewards) {
    const auto merged = ItemPackageExtensions::GetMergedItems(rewards);
    const int added = ItemPackageExtensions::GetAmount(merged, InventoryItem::Coin);
    if (added == 0) return;
    coins = user.ObtainOverlay<CurrencyOverlay>();
    if (!coins) return;
    coins->coinButton->PauseRefreshingCoins(true);
    coins->coinButton->ShowAmount(std::max(AddAmounts(InventoryManager::Instance().Coins(), -std::int64_t{added}), 0));
}

HeldBars& HeldBars::operator=(HeldBars&& other) {
    if (this == &other) return *this;
    Release();
    coins = std::exchange(other.coins, {});
    return *this;
}

void HeldBars::Release() {
    if (!coins) return;
    coins->coinAnimator->Stop();
    coins->coinButton->PauseRefreshingCoins(false);
    coins = {};
}

std::optional<HeldBars::Bar> HeldBars::Find(InventoryItem item) const {
    if (item != InventoryItem::Coin || !coins) return {};
    return Bar{coins->coinAnimator.Get(), [bar = coins->coinButton](int amount) { bar->ShowAmount(amount); }};
}
