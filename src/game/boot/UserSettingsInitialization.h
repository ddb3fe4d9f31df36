#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettingsManager.h"
#include "platform/Configuration.h"

// What a new player of this game has.
struct UserSettingsInitializationSystem {
    std::shared_ptr<UserSettingsInitializationData> userSettingsInitializationData;
};
struct UserSettingsInitializationSystemBuilder final
    : SystemBuilder<UserSettingsInitializationSystem, IConfigurationGetterFactory> {
    UserSettingsInitializationSystem Build();
};
