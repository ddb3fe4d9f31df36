#pragma once

#include "inventory/CurrencyOverlay.h"

// On a view, or on a part of it that may be missing: shows the bar of coins with the view. The bar leads to the shop.
class CoinBar final : public Component {
public:
    static void Describe(Description<CoinBar>& type);

private:
    void ViewWillAppear();
    void ViewGotFocus();
    void ViewLostFocus();

    Handle<CurrencyOverlay> overlay;
};
