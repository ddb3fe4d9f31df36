// The game comes with more levels than players may reach: the backend opens them by a schedule. What was opened once
// stays open.
#pragma once

#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"

struct LevelReleaseSystem {
    std::shared_ptr<ILevelAmountProvider> levelAmountProvider;
};
struct LevelReleaseSystemBuilder final : SystemBuilder<LevelReleaseSystem, IFeatureManager> {
    LevelReleaseSystem Build();
};
