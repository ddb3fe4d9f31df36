#pragma once

#include <optional>
#include <string>

#include "base/Event.h"
#include "inventory/InventoryItem.h"

struct MaxLivesChangedInfo {
    int NewCount = 0;
    bool RestoredDefault = false;
};

// The rules of lives: how they come back, are spent, or are unlimited for a while. The inventory holds their number.
class ILivesManager {
public:
    virtual ~ILivesManager() = default;

    Event<int> filledUpByLoggingIn;  // with their new number; only at the first log-in on a device
    Event<const std::optional<std::string>&> livesFilled;  // for this cause; tournaments fill their own lives, too
    Event<> unlimitedLivesChanged;
    Event<const MaxLivesChangedInfo&> maxLivesChanged;

    virtual int LifeRegenerationMaxCount() const = 0;
    // Seconds until the next one; 0 when none is missing. Tournaments have lives of their own, which come back alike.
    virtual int GetRegenerationTimeLeft(InventoryItem kind = InventoryItem::Life) const = 0;
    // At least this many, for a while; less than players have by themselves ends it.
    virtual void ChangeMaxLives(int newCount) = 0;

    virtual int GetTimeLeftForInfiniteLives() const = 0;  // seconds
    bool HasUnlimitedLives() const { return GetTimeLeftForInfiniteLives() > 0; }

    virtual bool IsOutOfLives() const = 0;
    virtual void UseLifeIfNotUnlimited(const std::string& cause) = 0;
    virtual void FillAllLives(std::optional<std::string> cause) = 0;

    // Players who are logged in have more lives, and the first log-in fills them. At a start this must be set before
    // the game has booted, or the countdown to the last life begins anew.
    virtual void SetLoggedIn(bool isLoggedIn) = 0;
};
