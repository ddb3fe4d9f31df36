#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Description.h"

// One lesson of a level: a message, what it points at, and what the player has to do.
class ITutorialStep {
public:
    virtual ~ITutorialStep() = default;
    virtual std::string Message() const = 0;  // in the player's language
};

class TutorialStep final : public ITutorialStep {
public:
    enum class DismissType : int {
        TapToContinue = 0,
        Shoot = 1,
        SwapQueue = 2,
        UsePower = 3,
        WaitATurn = 4,
        UseBooster = 5,
        TapToContinueTight = 6,
        WaitForFreePowerClaimed = 7,
    };

    static void Describe(Description<TutorialStep>& type);

    std::string Message() const override;

    std::vector<int> activeTiles;  // highlighted; only shots that end there are allowed
    std::string message = "<Tutorial Message>";
    DismissType dismissType = DismissType::TapToContinue;
    std::string useBoosterType;  // the booster whose button is shown
    int pointAtTile = -1;        // where the finger points
    bool slowAiming = false, highlightShooter = false, highlightPowercats = false, highlightBasket = false,
         showTraceLine = false;
    bool highlightFinger = true;
};
