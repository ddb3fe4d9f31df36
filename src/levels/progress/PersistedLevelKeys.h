#pragma once

#include <string>

#include "levels/MainProgressionManager.h"

// Under which key a result on the main map is stored. Levels go by their number and gates by theirs, so that a new
// entry of the map shifts nobody's stars: "0_4" is the fifth level, "G_1" the second gate, "G_1_0" the first level in
// it.
namespace PersistedLevelKeys {

std::string KeyOf(const LevelProxy& level);
// Older versions stored by entry: "4". Whatever else it is stays as it is.
std::string ConvertLevelIndexPersistedKey(const std::string& key);
// Gives results under old keys their new one, too. True when there were any.
bool Convert(MainProgressionManager::PersistableState& state);

}  // namespace PersistedLevelKeys
