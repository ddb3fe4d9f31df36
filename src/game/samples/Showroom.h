#pragma once

#include <memory>

class IInventoryManager;
class IUserSettings;

// Where a screen is looked at by itself: what it finds there in place of the game. The player owns a little of
// everything, and nothing is kept.
struct Showroom {
    Showroom();

    std::shared_ptr<IUserSettings> settings;
    std::shared_ptr<IInventoryManager> inventory;
};
