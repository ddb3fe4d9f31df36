#pragma once

#include <memory>

#include "boot/GameEventManager.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "lobby/Achievements.h"
#include "platform/Configuration.h"

struct AchievementsSystem {
    std::shared_ptr<IAchievementsManager> achievementsManager;
};
struct AchievementsSystemBuilder final
    : SystemBuilder<AchievementsSystem, IGameEventManager, AchievementsManager::IAchievementsHelper,
                    IConfigurationGetterFactory, IUserSettings> {
    AchievementsSystem Build();
};
