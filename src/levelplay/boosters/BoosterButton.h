#pragma once

#include <string>
#include <vector>

#include "inventory/InventoryItem.h"
#include "ui/AnimatedButton.h"

struct ItemChangeInfo;

// A booster that the player can choose or use: in the bar of a level, and in the view before it. It shows how many
// there are, and follows the inventory while it is seen.
class BoosterButton final : public AnimatedButton {
public:
    static void Describe(Description<BoosterButton>& type);

    InventoryItem BoosterId() const { return boosterId; }
    void SetBoosterId(InventoryItem id) { Set(boosterId, id); }
    bool Selected() const { return selected; }
    void SetSelected(bool value) { Set(selected, value); }
    bool Locked() const { return !IsDisabled() && locked; }  // the booster is of no use in this level
    void SetLocked(bool value) { Set(locked, value && !IsDisabled()); }
    bool Free() const { return free; }
    void SetFree(bool value) { Set(free, value); }
    bool Unlimited() const { return unlimited; }  // for a while
    void SetUnlimited(bool value) { Set(unlimited, value); }
    bool FreeFromHotStreak() const { return freeFromHotStreak; }
    void SetFreeFromHotStreak(bool value) {
        freeFromHotStreak = value;
        SetFree(value);
    }

    // Between these calls the amount is set by the rewards that fly here, as each arrives.
    void EnableForcedAmounts();
    void DisableForcedAmounts();
    UILabel& AmountLabel() const { return *amountLabel; }
    void Refresh() { ReflectState(); }

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;
    void ReflectState() override;

private:
    template <class T>
    void Set(T& field, T value) {
        field = value;
        ReflectState();
    }
    void Listen();

    InventoryItem boosterId;
    bool selected = false, locked = false, free = false, unlimited = false, freeFromHotStreak = false,
         forcedAmounts = false;
    float untilNextTick = 0;
    std::vector<Handle<UISprite>> icons;  // one for each state that shows the booster
    std::vector<Handle<UIWidget>> dimmedWhenDisabled;
    Handle<SceneObject> enabledPivot, amountPivot, plusPivot, selectedPivot, freePivot, disabledPivot, lockedPivot,
        badgePivot, hotStreakPivot, checkMark, unlimitedCheckMark, unlimitedPivot;
    Handle<UILabel> unlimitedTimerLabel, unlockLevel, amountLabel;
    Subscription inventoryChanged;
};
