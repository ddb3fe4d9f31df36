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
#include "runtime/DateHelper.h"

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
