#pragma once

#include "inventory/CurrencyOverlay.h"

// Shows coins on their way from the bar or to it, which counts them when they have flown. `start` sends them off.
// Without a bar there is nothing to see.
Routine ShowCoinFlight(Handle<CurrencyOverlay> bar, std::function<void(CoinsAnimator&)> start);
