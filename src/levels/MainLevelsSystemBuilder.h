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
class MainLevelsSystemBuilder final
    : public SystemBuilder<MainLevelsSystem, IUserSettings, IGameEventManager, IAnalytics, ILevelAmountProvider> {
public:
    using SystemBuilder::SystemBuilder;
    MainLevelsSystem Build() override;
};
