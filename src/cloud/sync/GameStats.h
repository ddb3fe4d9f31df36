#pragma once

#include "cloud/sync/SettingsProvider.h"

// Counts that belong to no other module.
struct GameStatsState {
    int numFreebieUsed = 0;

    void MergeFromOther(const GameStatsState&, const GameStatsState*) {}  // each device keeps its own
    static void Describe(auto& type) {
        type.With(PrivateSettings<GameStatsState>("gs")).Json("fr", &GameStatsState::numFreebieUsed);
    }
};
