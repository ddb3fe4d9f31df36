#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "levels/IMainProgression.h"
#include "levels/LevelDatabase.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/mapevents/HardLevels.h"
#include "map/MapFlow.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

struct HardLevelsSystem {
    std::shared_ptr<HardLevels> hardLevels;
};
struct HardLevelsSystemBuilder final
    : SystemBuilder<HardLevelsSystem, IMainProgression, IFeatureManager, IMapPopupManager, IConfigurationManager,
                    LevelDifficultyModifiersRegistry, MapFacade> {
    HardLevelsSystem Build();
};
