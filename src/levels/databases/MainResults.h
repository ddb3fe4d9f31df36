#pragma once

#include <map>
#include <memory>
#include <string>

#include "levels/LevelProxy.h"

// The player's results on the main map, kept on this device. They are stored by the level's number, so that a new entry
// of the map shifts nobody's stars.
class MainResults {
public:
    static MainResults& Instance();
    static std::string KeyOf(const LevelProxy& level);

    std::shared_ptr<ILevelAccomplishment> Get(const std::string& key, bool createIfNotExisting);
    void Remove(const std::string& key) { results.erase(key); }
    void Save() const;

private:
    MainResults();
    std::map<std::string, std::shared_ptr<LevelAccomplishment>> results;
};
