#pragma once

#include <functional>

#include "inventory/BarOverlay.h"
#include "inventory/InventoryItem.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UIViewManager.h"

// Shows how many lives there are, and when the next one comes. The number is paused while hearts fly.
class LifeBar final : public Component {
public:
    static void Describe(Description<LifeBar>& type);

    void SetLivesType(InventoryItem newType);  // those of a tournament are counted apart
    InventoryItem LivesType() const { return livesType; }
    void PauseRefreshing(bool isOn);
    void ShowAmount(int amount);  // sets the number that is shown while the refreshing is paused

protected:
    void Enabled() override;
    void Disabled() override { changes.End(), unlimited.End(); }
    void LateUpdate() override;  // after all updates, for a bar that comes in one of them

private:
    void RefreshAmount();
    void RefreshTime();
    bool AreHeartsAwaited() const;

    Handle<UILabel> lifeCounterLabel, timeCounterLabel;
    Handle<SceneObject> unlimitedLivesImage;
    Handle<UISprite> heartSprite;
    InventoryItem livesType = InventoryItem::Life;
    bool isPaused = false, isDirty = false;
    double nextUpdateTimeStamp = 0;
    Subscription changes, unlimited;
};

// The bar of lives, which all screens share: `ObtainOverlay<LivesOverlay>()`.
class LivesOverlay final : public BarOverlay {
public:
    static void Describe(Description<LivesOverlay>& type);

    void ChangeLivesType(InventoryItem type) { lifeBar->SetLivesType(type); }
    // Lets hearts fly to the bar. The inventory has them already: the bar counts them when they have landed.
    void GiveLife(vec3 from, int visibleHearts, float duration, Callback allLanded = {});
    void OffsetLivesButton(float x, float y);

    // What a tap on the bar does. The screen that has the focus sets it, and clears it when it loses that.
    std::function<void()> OnLifeButtonClicked;

    Handle<CoinsAnimator> heartAnimator;
    Handle<LifeBar> lifeBar;

protected:
    void ViewWillAppear() override;
    void ViewWillDisappear() override;

private:
    void LifeButtonClicked() { Click(OnLifeButtonClicked); }
};
