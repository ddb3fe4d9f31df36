#pragma once

#include "base/Errors.h"
#include "boot/SystemBuilder.h"
#include "levels/LevelDatabaseCollection.h"

struct LevelDatabaseSystem {
    std::shared_ptr<LevelDifficultyModifiersRegistry> levelDifficultyModifiersRegistry;
};
class LevelDatabaseSystemBuilder final : public SystemBuilder<LevelDatabaseSystem, IManagedAssetBundleManager> {
public:
    using SystemBuilder::SystemBuilder;
    LevelDatabaseSystem Build() override {
        auto registry = std::make_shared<LevelDifficultyModifiersRegistry>();
        auto& databases = LevelDatabaseCollection::Instance();
        databases.SetDifficultyModifier(registry);
        databases.SetBundles(std::get<0>(needed));
        const auto main = databases.GetLevelDatabase("Main");
        if (!main || main->NumberOfAvailableLevels() == 0) Fail("LevelDatabases/Main.xml: it has no level to play");
        return {registry};
    }
};
