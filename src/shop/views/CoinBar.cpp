#include "shop/views/CoinBar.h"

#include "boot/ManagerRepository.h"
#include "shop/IShopManager.h"

void CoinBar::Describe(Description<CoinBar>& type) {
    type.Extends<Component>()
        .Message("ViewWillAppear", &CoinBar::ViewWillAppear)
        .Message("ViewGotFocus", &CoinBar::ViewGotFocus)
        .Message("ViewLostFocus", &CoinBar::ViewLostFocus);
}

void CoinBar::ViewWillAppear() {
    const SceneObject* object = &Owner();
    while (!object->Get<UIView>()) object = object->Parent();
    overlay = object->Get<UIView>()->ObtainOverlay<CurrencyOverlay>();
}

void CoinBar::ViewGotFocus() {
    if (!overlay || !ManagerRepository::Has<IShopViewHelper>()) return;
    overlay->OnCoinButtonClicked = [] { ManagerRepository::Get<IShopViewHelper>()->ShowShopView(0); };
}

void CoinBar::ViewLostFocus() {
    if (overlay) overlay->OnCoinButtonClicked = {};
}
