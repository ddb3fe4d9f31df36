#pragma once

#include <functional>
#include <string>
#include <vector>

class LevelSession;

// Tells which boosters would still help in a level, by their items.
class UnusedBoostersQuerier {
public:
    explicit UnusedBoostersQuerier(std::function<bool(const std::string& item)> isBoosterUnlocked)
        : isBoosterUnlocked(std::move(isBoosterUnlocked)) {}

    std::vector<std::string> GetUnusedBoostersForLevelSession(LevelSession& session) const;
    std::string GetRandomUnusedBoosterForLevelSession(LevelSession& session) const;  // empty when none would help

private:
    std::function<bool(const std::string&)> isBoosterUnlocked;
};
