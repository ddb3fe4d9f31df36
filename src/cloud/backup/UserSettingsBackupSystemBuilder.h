/*
 * Names what the settings backup needs from other systems and lets the caller replace its web
 * client and clock.
 */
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

/* Empty because others get nothing to call: Build hooks the backup to the life cycle events and a
   fiber. */
struct UserSettingsBackupSystem {};
struct UserSettingsBackupSystemBuilder final
    : SystemBuilder<UserSettingsBackupSystem, IConstantsProvider, ISystemInfo, IUserSettings,
                    IConfigurationGetterFactory, IMainLevels, ITimeTracker, IApplicationLifeCycleEvents> {
    /* Tests pass their own client and clock. */
    UserSettingsBackupSystem Build(std::shared_ptr<IWebClient> webClient = std::make_shared<WebClient>(),
                                   std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());
};
