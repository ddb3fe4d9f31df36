#pragma once

#include "boot/SystemBuilder.h"
#include "levels/LevelDatabase.h"

struct LevelDatabaseSystem {
    std::shared_ptr<LevelDifficultyModifiersRegistry> levelDifficultyModifiersRegistry;
};
class LevelDatabaseSystemBuilder final : public SystemBuilder<LevelDatabaseSystem> {
public:
    using SystemBuilder::SystemBuilder;
    LevelDatabaseSystem Build() override {
        auto registry = std::make_shared<LevelDifficultyModifiersRegistry>();
        LevelDatabaseCollection::Instance().SetDifficultyModifier(registry);
        return {registry};
    }
};
