// The dialogs about the player's settings: he chooses which of two games to go on with, and is told when the game is
// too old.
#pragma once

#include <memory>

#include "ads/Placements.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettingsProvider.h"
#include "platform/StoreLauncher.h"
#include "platform/SystemInfo.h"

struct UserSettingsProviderSystem {
    std::shared_ptr<IUserSettingsProvider> userSettingsProvider;
};
struct UserSettingsProviderSystemBuilder final
    : SystemBuilder<UserSettingsProviderSystem, IPlacementRunnableRegistry, IStoreLauncher, ISystemInfo, IAccount> {
    UserSettingsProviderSystem Build();
};
