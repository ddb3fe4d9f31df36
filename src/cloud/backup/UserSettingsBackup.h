// A second service keeps a copy of the player's settings, from which the support can bring back a lost game.
#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/client/WebClient.h"
#include "cloud/sync/UserSettings.h"
#include "levels/IMainProgression.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"

struct BackupConfiguration {
    bool enabled = false;
    int backupInterval = 0;  // seconds, at least, between two copies
    int retryInterval = 0;   // seconds after a failure; -1: not before the next start or return to the game
    int levelRequired = 0;   // that the player must have unlocked

    static void Describe(auto& type) {
        type.With(ConfigProvider{"BackupConfiguration"})
            .Json("Enabled", &BackupConfiguration::enabled)
            .Json("BackupInterval", &BackupConfiguration::backupInterval);
        type.Json("RetryInterval", &BackupConfiguration::retryInterval)
            .Json("LevelRequired", &BackupConfiguration::levelRequired);
    }
};

struct UserSettingsBackupSystem {};
class UserSettingsBackupSystemBuilder final
    : public SystemBuilder<UserSettingsBackupSystem, IConstantsProvider, ISystemInfo, IUserSettings,
                           IConfigurationGetterFactory, IMainLevels, ITimeTracker, IApplicationLifeCycleEvents> {
public:
    using SystemBuilder::SystemBuilder;
    UserSettingsBackupSystem Build() override {
        return Build(std::make_shared<WebClient>(), std::make_shared<VantrelDateTime>());
    }
    UserSettingsBackupSystem Build(std::shared_ptr<IWebClient> webClient, std::shared_ptr<IVantrelDateTime> clock);
};
