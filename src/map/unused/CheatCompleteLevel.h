#pragma once

#include "levels/IMainProgression.h"

// For developers: wins a level of the main map with so many stars, and all before it with three. A level that was won
// already is taken back, with all behind it.
inline void CheatCompleteLevel(IMainProgression& progression, const LevelProxy& level, int stars = 3) {
    const bool isWon = progression.GetLevelData(true, level)->Points > 0;
    progression.Developer_CompleteLevels(isWon ? level.Index() - 1 : level.Index(), isWon ? 3 : stars, true);
}
