#pragma once

#include "boot/SystemBuilder.h"
#include "levels/LevelDatabaseCollection.h"

struct LevelDatabaseSystem {
    std::shared_ptr<LevelDifficultyModifiersRegistry> levelDifficultyModifiersRegistry;
};
class LevelDatabaseSystemBuilder final
    : public SystemBuilder<LevelDatabaseSystem, IManagedAssetBundleManager, IAnalytics> {
public:
    using SystemBuilder::SystemBuilder;
    LevelDatabaseSystem Build() override;
};
