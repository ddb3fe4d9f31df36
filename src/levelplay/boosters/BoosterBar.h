#pragma once

#include <functional>
#include <set>
#include <vector>

#include "inventory/IRewardTarget.h"
#include "levelplay/boosters/BoosterButton.h"
#include "levelplay/screen/LevelComponent.h"
#include "ui/UIEvent.h"
#include "ui/UIView.h"

// The boosters that can be used in a level, one button each. Players use what they own, after a question; what they
// lack they can buy. Somewhere else it is where rewards land.
class BoosterBar final : public LevelComponent, public IRewardTarget {
public:
    static constexpr const char* INVENTORY_CONTEXT = "BoosterBar";  // the cause of what is spent here

    static void Describe(Description<BoosterBar>& type);

    Event<InventoryItem> BoosterActivated;  // it is paid for
    std::function<bool()> ButtonsEnabled;   // taps count only while it is set and returns true

    void Initialize(const std::vector<InventoryItem>& boosters);
    void DisableAllButtons();
    void DisableAllButtons(InventoryItem exceptThis);  // which is free then
    void EnableAllButtons();
    void DisableButtonWithBoosterId(InventoryItem booster);  // for the rest of the level
    BoosterButton* FindButton(InventoryItem booster) const;

    // BuySpecialBooster uses these, too.
    static Routine UseBoosterFlow(InventoryItem booster, bool askForConfirmation, Callback onUsed);
    static Routine BuyBooster(InventoryItem booster, std::shared_ptr<LevelSession> session, Callback onUsed);

    void Initialize() override;
    SceneObject* TryGetTransformTarget(InventoryItem item) override;
    UILabel* TryGetAmountLabel(InventoryItem item) override;
    void DisableInventoryListeners() override;
    void ReEnableInventoryListeners() override;

protected:
    void LevelEnds() override { useFiber.Terminate(); }

private:
    void ButtonClicked(UIEvent& event);

    Handle<UIElement> plank;  // the buttons stand on it; it is as wide as they need
    bool isCentred = false;   // otherwise it grows to the right
    Handle<UILayout> layoutArea;
    Handle<SceneObject> buttonPrefab;
    std::vector<Handle<BoosterButton>> buttons;
    std::set<std::string> disabledButtons;
    Fiber& useFiber = AddFiber();
};

// Asks before a booster is spent. Closes with 0 for yes.
class BoosterConfirmUseView final : public UIView {
public:
    static void Describe(Description<BoosterConfirmUseView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UILabel> text;
    Handle<UISprite> icon;
};

// Says why a booster can't be taken along: nothing in the level would need it.
class BoosterLockedView final : public UIView {
public:
    static void Describe(Description<BoosterLockedView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UISprite> boosterIcon;
};
