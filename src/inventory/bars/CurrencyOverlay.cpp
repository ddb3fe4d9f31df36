#include "inventory/CurrencyOverlay.h"

#include "inventory/CoinsAnimator.h"
#include "inventory/InventoryManager.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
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
    type.Extends<BarOverlay>()
        .Field("coinAnimator", &CurrencyOverlay::coinAnimator)
        .Field("coinButton", &CurrencyOverlay::coinButton)
        .Message("CoinButtonClicked", &CurrencyOverlay::CoinButtonClicked);
}

void CurrencyOverlay::ViewWillAppear() {
    SwellWith(*coinAnimator, coinButton->Owner());
    fiber->Start(
        FiberAnimation::ScaleTransform(&coinButton->Owner(), vec3(0), vec3(1), UISetup::Get().buttonWobblyScaleIn, 0));
}

// The next screen gets the bar with its refreshing on, even if this one has paused it.
void CurrencyOverlay::ViewWillDisappear() {
    BarOverlay::ViewWillDisappear();
    coinButton->PauseRefreshingCoins(false);
}
