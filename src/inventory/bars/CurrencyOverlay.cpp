#include "inventory/CurrencyOverlay.h"

#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "ui/UIButton.h"
#include "ui/UISetup.h"

// ---- The number

void CoinsButton::Describe(Description<CoinsButton>& type) {
    type.Extends<Component>().Field("coins", &CoinsButton::coins);
}

void CoinsButton::Enabled() {
    if (!InventoryManager::Exists()) return;
    isDirty = true;
    changes = InventoryManager::Instance().inventoryChanged.Subscribe([this](const ItemChangeInfo& change) {
        if (change.Item == InventoryItem::Coin) isDirty = true;
    });
}

void CoinsButton::PauseRefreshingCoins(bool isOn) {
    isPaused = isOn;
    if (!isOn) isDirty = true;
}

void CoinsButton::ShowAmount(int amount) { coins->SetText(L::FormatNumber(amount)); }

void CoinsButton::Update() {
    if (!isDirty || isPaused || !InventoryManager::Exists()) return;
    isDirty = false;
    ShowAmount(InventoryManager::Instance().Coins());
}

// ---- The bar

void CurrencyOverlay::Describe(Description<CurrencyOverlay>& type) {
    type.Extends<UIView>()
        .Field("coinAnimator", &CurrencyOverlay::coinAnimator)
        .Field("coinButton", &CurrencyOverlay::coinButton)
        .Field("scaleCurve", &CurrencyOverlay::scaleCurve)
        .Message("CoinButtonClicked", &CurrencyOverlay::CoinButtonClicked);
}

void CurrencyOverlay::ViewWillAppear() {
    landed = coinAnimator->coinLanded.Subscribe([this] { WobbleCoinBar(); });
    fiber->Start(
        FiberAnimation::ScaleTransform(&coinButton->Owner(), vec3(0), vec3(1), UISetup::Get().buttonWobblyScaleIn, 0));
}

// The next screen gets it as it was, whatever this one left undone.
void CurrencyOverlay::ViewWillDisappear() {
    fiber->Terminate();
    coinButton->PauseRefreshingCoins(false);
}

void CurrencyOverlay::WobbleCoinBar() {
    UISetup::Get().itemPutIntoInventory.Play();
    fiber->Start(Wobble());
}

Routine CurrencyOverlay::Wobble() {
    return FiberAnimation::ScaleTransform(&coinButton->Owner(), vec3(1), vec3(1.4f, 1.4f, 1), scaleCurve, 0.4f);
}
