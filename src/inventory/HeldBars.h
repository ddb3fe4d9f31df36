#pragma once

#include <vector>

#include "inventory/CurrencyOverlay.h"
#include "inventory/InventoryItem.h"
#include "inventory/LivesOverlay.h"

// The bars at the top of the screen that rewards of these kinds fly to, shown above a view. The inventory has the
// rewards already, but as long as the bars are held, they show the amounts from before, or those given to `show`.
class HeldBars {
public:
    struct Bar {
        CoinsAnimator* animator;
        std::function<void(int amount)> show;
    };

    HeldBars() = default;
    HeldBars(UIView& user, const std::vector<ItemAmount>& rewards);
    HeldBars& operator=(HeldBars&& other);
    ~HeldBars() { Release(); }

    // The bar to which an item flies; nothing when it has none.
    std::optional<Bar> Find(InventoryItem item) const;

private:
    void Release();

    Handle<CurrencyOverlay> coins;
    Handle<LivesOverlay> lives;
};
