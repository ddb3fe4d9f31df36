#include "shop/views/CoinFlight.h"

#include "runtime/FiberHelper.h"

Routine ShowCoinFlight(Handle<CurrencyOverlay> bar, std::function<void(CoinsAnimator&)> start) {
    if (!bar) co_return;
    bar->coinButton->PauseRefreshingCoins(true);
    co_yield OnExit{[bar] {
        if (bar) bar->coinButton->PauseRefreshingCoins(false);
    }};
    co_yield FiberHelper::Wait(0.4f);
    if (bar) start(*bar->coinAnimator);
    co_yield FiberHelper::Wait(0.6f);
}
