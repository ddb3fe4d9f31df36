#pragma once

#include <filesystem>
#include <memory>

#include "base/Event.h"
#include "boot/ManagerRepository.h"

// Where a screen is looked at by itself: what it finds there in place of the game. The player owns a little of
// everything, and nothing is kept.
class Showroom {
public:
    explicit Showroom(const std::filesystem::path& dataFolder);

private:
    ManagerRepository repository;
    Event<> resumed;
};
