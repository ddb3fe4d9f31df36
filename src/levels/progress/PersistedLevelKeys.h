#pragma once

#include <string>

#include "levels/MainProgressionManager.h"

// Under which key a result on the main map is stored. Levels go by their number and gates by theirs, so that a new
// entry of the map shifts nobody's stars: "0_4" is the fifth level, "G_1" the second gate, "G_1_0" the first level in
// it.
namespace PersistedLevelKeys {

std::string KeyOf(const LevelProxy& level);
// Turns a key of older versions, which was the entry's index such as "4", into the present form. Other keys stay as
// they are.
std::string ConvertLevelIndexPersistedKey(const std::string& key);
// Stores results that have old keys under their new ones, too. True when there were any.
bool Convert(MainProgressionManager::PersistableState& state);

}  // namespace PersistedLevelKeys
