#pragma once

#include <vector>

#include "inventory/InventoryItem.h"

// A run of main levels that were won one after the other, and the boosters that it brings to the next one. The map asks
// the one that is registered in the ManagerRepository.
class IHotStreak {
public:
    virtual ~IHotStreak() = default;
    virtual bool IsHotStreakActive() const = 0;
    virtual int SecondsLeft() const = 0;
    virtual int Progress() const = 0;  // wins; 0 while none is active
    virtual int MaxWins() const = 0;   // further wins bring nothing more
    virtual std::vector<ItemAmount> CurrentTierBonus() const = 0;
};
