#pragma once

#include <functional>

// Ends the game, for those who can only go on after a restart. What players own is stored before.
struct ApplicationExit {
    std::function<void()> quit;
};
