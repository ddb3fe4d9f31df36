#pragma once

#include "boot/SystemBuilder.h"
#include "levels/LevelDatabaseCollection.h"

struct LevelDatabaseSystem {
    std::shared_ptr<LevelDifficultyModifiersRegistry> levelDifficultyModifiersRegistry;
};
struct LevelDatabaseSystemBuilder final : SystemBuilder<LevelDatabaseSystem, IManagedAssetBundleManager, IAnalytics> {
    LevelDatabaseSystem Build();
};
