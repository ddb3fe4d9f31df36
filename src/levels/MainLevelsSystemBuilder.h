#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/GameEventManager.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "levels/IMainProgression.h"

struct MainLevelsSystem {
    std::shared_ptr<IMainProgression> mainProgression;
    std::shared_ptr<IMainLevels> mainLevels;  // the same object
};
struct MainLevelsSystemBuilder final
    : SystemBuilder<MainLevelsSystem, IUserSettings, IGameEventManager, IAnalytics, ILevelAmountProvider> {
    MainLevelsSystem Build();
};
