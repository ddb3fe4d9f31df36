#pragma once

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "platform/Configuration.h"

// In place of UserSettingsSystemBuilder until the settings can be synchronized: they are kept on this device alone.
struct OfflineUserSettingsSystem {
    std::shared_ptr<IUserSettings> userSettings;
    std::shared_ptr<IUserSettingsGetterFactory> userSettingsGetterFactory;
};
class OfflineUserSettingsSystemBuilder final : public SystemBuilder<OfflineUserSettingsSystem, IConfigurationManager> {
public:
    using SystemBuilder::SystemBuilder;
    OfflineUserSettingsSystem Build() override;
};
