#pragma once

#include "engine/app/Time.h"

namespace InAppPurchase {

// Counts real seconds by the game's own clock: one that the player can set back would hold a purchase open.
class Timeout {
public:
    explicit Timeout(double seconds) : end(Time::RealTime() + seconds) {}
    bool TimedOut() const { return Time::RealTime() > end; }

private:
    double end;
};

// How long a store may take to answer, except for the purchase itself: there the player decides.
inline constexpr float MAX_WAIT_TIME = 15;

}  // namespace InAppPurchase
