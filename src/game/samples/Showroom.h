#pragma once

#include <filesystem>
#include <memory>

#include "base/Event.h"
#include "boot/ManagerRepository.h"

class IConfigurationManager;
class IInventoryManager;
class IUserSettings;

// Where a screen is looked at by itself: what it finds there in place of the game. The player owns a little of
// everything, and nothing is kept.
class Showroom {
public:
    explicit Showroom(const std::filesystem::path& dataFolder);
    bool Show(const std::string& path);  // false when there is no such template

private:
    void StandAtGate(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IInventoryManager> inventory,
                     std::shared_ptr<IConfigurationManager> configuration);
    void ShowFeats(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IConfigurationManager> configuration);

    ManagerRepository repository;
    Event<> resumed;
};
