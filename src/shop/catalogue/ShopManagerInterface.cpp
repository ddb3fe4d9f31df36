#include "shop/ShopManagerInterface.h"

#include "boot/ManagerRepository.h"
#include "inventory/CoinsAnimator.h"
#include "shop/IShopManager.h"
#include "shop/ShopItem.h"
#include "shop/views/CoinFlight.h"
#include "ui/HeldInput.h"
#include "ui/UISetup.h"

Routine ShopManagerInterface::TrySpendingCoins(bool canAfford, ShopItem item, Handle<SceneObject> target) {
    if (!canAfford) {
        co_yield ManagerRepository::Get<IShopViewHelper>()->ShowShopViewAndWait(item.CurrencyPrice);
        co_return;
    }
    UISetup::Get().purchaseSuccessful.Play();
    const Handle<CurrencyOverlay> bar =
        UIViewManager::Exists() ? UIViewManager::Instance().FindOverlay<CurrencyOverlay>() : nullptr;
    if (!target || !bar) co_return;
    const HeldInput held;
    co_yield ShowCoinFlight(bar, [target, coins = item.CurrencyPrice < 2 ? 1 : 5](CoinsAnimator& animator) {
        if (target) animator.UseCoins(target->Position(), coins, 0.5f);
    });
}
