#pragma once

#include <memory>

#include "levelplay/cannon/GameCannon.h"
#include "runtime/Fiber.h"

// Measures how long the player aims in a level. One serves the whole game; each level starts it anew.
class CannonAimingListener final {
public:
    void StartListening(GameCannon& cannon);
    float GetTotalAimingTime() const { return aimingTime; }  // seconds

private:
    Routine CountTime();

    std::shared_ptr<Fiber> updateFiber = std::make_shared<Fiber>();
    float aimingTime = 0;
    Subscription started, ended;
};
