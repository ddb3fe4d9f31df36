#pragma once

#include "levelplay/boosters/BoosterBar.h"
#include "levelplay/boosters/BuySpecialBooster.h"

// The boosters on the screen of a level: what the player can tap, and when, and what is seen while one of them is on.
class LevelBoosters final : public LevelComponent {
public:
    static void Describe(Description<LevelBoosters>& type);

    Handle<BoosterBar> bar;
    Handle<BuySpecialBooster> offer;
    std::vector<Handle<LevelComponent>> effects;  // the umbrella, the help for aiming

protected:
    void LevelBegins() override;
    void Update() override;

private:
    bool CanUseOne() const;
    void Use(InventoryItem booster);
    Routine WaitForEnd(Routine use);
    void FollowPowers();

    bool isUsingOne = false, isAiming = false;
    float shownAlpha = 1;
};
