#include "inventory/HeldBars.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "inventory/CoinsAnimator.h"
#include "inventory/ILivesManager.h"
#include "inventory/InventoryManager.h"
#include "inventory/items/Amounts.h"
#include "ui/UIViewManager.h"

HeldBars::HeldBars(UIView& user, const std::vector<ItemAmount>& rewards) {
    const auto merged = ItemPackageExtensions::GetMergedItems(rewards);
    const auto added = [&](InventoryItem item) { return ItemPackageExtensions::GetAmount(merged, item); };
    const auto before = [&](InventoryItem item) {
        return std::max(AddAmounts(InventoryManager::Instance().GetAmount(item), -std::int64_t{added(item)}), 0);
    };
    if (added(InventoryItem::Coin) != 0) coins = user.ObtainOverlay<CurrencyOverlay>();
    if (coins) {
        coins->coinButton->PauseRefreshingCoins(true);
        coins->coinButton->ShowAmount(before(InventoryItem::Coin));
    }
    if (added(InventoryItem::Life) != 0 || added(InventoryItem::UnlimitedLives) != 0)
        lives = user.ObtainOverlay<LivesOverlay>();
    if (lives && lives->lifeBar->LivesType() != InventoryItem::Life) lives = {};  // it counts those of a tournament
    // Unlimited lives that ran before are seen all the time.
    const auto manager = ManagerRepository::Find<ILivesManager>();
    const bool wereUnlimited = manager && manager->GetTimeLeftForInfiniteLives() > added(InventoryItem::UnlimitedLives);
    if (lives && !wereUnlimited) {
        lives->lifeBar->PauseRefreshing(true);
        lives->lifeBar->ShowAmount(before(InventoryItem::Life));
    }
}

HeldBars& HeldBars::operator=(HeldBars&& other) {
    if (this == &other) return *this;
    Release();
    coins = std::exchange(other.coins, {});
    lives = std::exchange(other.lives, {});
    return *this;
}

void HeldBars::Release() {
    if (coins) {
        coins->coinAnimator->Stop();
        coins->coinButton->PauseRefreshingCoins(false);
    }
    if (lives) {
        lives->heartAnimator->Stop();
        lives->lifeBar->PauseRefreshing(false);
    }
    coins = {};
    lives = {};
}

std::optional<HeldBars::Bar> HeldBars::Find(InventoryItem item) const {
    if (item == InventoryItem::Coin && coins)
        return Bar{coins->coinAnimator.Get(), [bar = coins->coinButton](int amount) { bar->ShowAmount(amount); }};
    if (item == InventoryItem::Life && lives)
        return Bar{lives->heartAnimator.Get(), [bar = lives->lifeBar](int amount) { bar->ShowAmount(amount); }};
    // Their time runs already, and is seen from their landing on.
    if (item == InventoryItem::UnlimitedLives && lives)
        return Bar{lives->heartAnimator.Get(), [bar = lives->lifeBar](int seconds) {
                       if (seconds > 0) bar->PauseRefreshing(false);
                   }};
    return {};
}
