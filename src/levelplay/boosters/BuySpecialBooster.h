#pragma once

#include <functional>
#include <vector>

#include "base/Curve.h"
#include "inventory/InventoryItem.h"
#include "levelplay/screen/LevelComponent.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// Offers one booster while the level is played: one that was on and has gone off, or more balls when few are left.
class BuySpecialBooster final : public LevelComponent {
public:
    static void Describe(Description<BuySpecialBooster>& type);

    Event<InventoryItem> BoosterActivated;  // it is paid for
    std::function<bool()> ButtonsEnabled;   // taps count only while it is set and returns true
    InventoryItem BoosterType() const { return boosterType; }
    void SetBoosterType(InventoryItem booster);  // None: no offer

protected:
    void LevelBegins() override;

private:
    void UpdateState();
    void UpdateBadges();
    void BuyClicked();
    Routine ChangeIcon();

    Handle<SceneObject> enabledLocation, disabledLocation, animatedPivot, plusBadge, amountBadge;
    Curve animateCurve;
    Handle<UILabel> amountLabel;
    Handle<UISprite> spriteIcon;
    InventoryItem boosterType;
    std::vector<InventoryItem> inGameBoosters;  // went off in this level
    Fiber& useFiber = AddFiber();
    Fiber& animationFiber = AddFiber();
};
