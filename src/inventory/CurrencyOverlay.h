#pragma once

#include <functional>

#include "inventory/BarOverlay.h"
#include "ui/UILabel.h"
#include "ui/UIViewManager.h"

// Shows how many coins the player has. While coins fly it is paused, so that the number doesn't run ahead of them.
class CoinsButton final : public Component {
public:
    static void Describe(Description<CoinsButton>& type);

    void PauseRefreshingCoins(bool isOn);
    void ShowAmount(int amount);  // sets the number that is shown while the refreshing is paused

protected:
    void Enabled() override;
    void Disabled() override { changes.End(); }
    void Update() override;

private:
    Handle<UILabel> coins;
    bool isPaused = false, isDirty = false;
    Subscription changes;
};

// The coin bar, which all screens share: `ObtainOverlay<CurrencyOverlay>()`.
class CurrencyOverlay final : public BarOverlay {
public:
    static void Describe(Description<CurrencyOverlay>& type);

    // What a tap on the bar does. The screen that has the focus sets it, and clears it when it loses that.
    std::function<void()> OnCoinButtonClicked;

    Handle<CoinsAnimator> coinAnimator;
    Handle<CoinsButton> coinButton;

protected:
    void ViewWillAppear() override;
    void ViewWillDisappear() override;

private:
    void CoinButtonClicked() { Click(OnCoinButtonClicked); }
};
