#include "boot/ManagerRepository.h"
#include "inventory/CurrencyOverlay.h"
#include "runtime/FiberHelper.h"
#include "shop/ShopManagerSystemBuilder.h"
#include "ui/UICamera.h"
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
    UICamera::DisableInput();
    bar->coinButton->PauseRefreshingCoins(true);  // it counts them when they have left
    co_yield OnExit{[bar] {
        if (bar) bar->coinButton->PauseRefreshingCoins(false);
        UICamera::EnableInput();
    }};
    co_yield FiberHelper::Wait(0.4f);
    if (target && bar) bar->coinAnimator->UseCoins(target->Position(), item.CurrencyPrice < 2 ? 1 : 5, 0.5f);
    co_yield FiberHelper::Wait(0.6f);
}
