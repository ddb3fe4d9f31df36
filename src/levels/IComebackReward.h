#pragma once

#include "base/GuardedEvent.h"

// More balls for a player who was away for long. They wait in one level of the main map, whose dot pulses.
class IComebackReward {
public:
    virtual ~IComebackReward() = default;
    GuardedEvent<> Activated;
    virtual bool IsActiveOnLevel(int mainLevelIndex) const = 0;
};
