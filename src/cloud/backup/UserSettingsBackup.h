// A second service keeps a copy of the player's settings, from which the support can bring back a lost game.
#pragma once

#include "platform/ConfigProvider.h"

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
