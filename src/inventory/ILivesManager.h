#pragma once

#include <optional>
#include <string>

#include "base/Event.h"
#include "inventory/InventoryItem.h"

struct MaxLivesChangedInfo {
    int NewCount = 0;
    bool RestoredDefault = false;
};

// The rules of lives. How many there are stands in the inventory; here they come back, end for a while, or are spent.
class ILivesManager {
public:
    virtual ~ILivesManager() = default;

    Event<int> filledUpByLoggingIn;  // to how many; once in the life of a device
    Event<> livesFilled;             // others who keep lives fill theirs too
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

    // Players who are logged in have more lives. Whoever knows the account tells, at a start before the game has
    // booted: later the countdown to the last life would begin anew. The first log-in fills them.
    virtual void SetLoggedIn(bool isLoggedIn) = 0;
};
