// The dialogs that the settings need which follow the player: which of two games he wants to play on with, and what he
// has to know.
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
class UserSettingsProviderSystemBuilder final
    : public SystemBuilder<UserSettingsProviderSystem, IPlacementRunnableRegistry, IStoreLauncher, ISystemInfo,
                           IAccount> {
public:
    using SystemBuilder::SystemBuilder;
    UserSettingsProviderSystem Build() override;
};
