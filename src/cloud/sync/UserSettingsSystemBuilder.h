// Puts together the settings that follow the player: the store, and what keeps it in step with the backend.
#pragma once

#include <memory>
#include <string>

#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/IUserSettingsStatus.h"
#include "cloud/sync/UserSettingsManager.h"
#include "cloud/sync/UserSettingsProvider.h"
#include "cloud/sync/UserSynchronization.h"
#include "platform/SystemInfo.h"

struct UserSettingsSystem {
    std::shared_ptr<IUserSettings> userSettings;
    std::shared_ptr<IUserSettingsCloudSynchronizer> userSettingsCloudSynchronizer;
    std::shared_ptr<IUserSettingsGetterFactory> userSettingsGetterFactory;
    std::shared_ptr<IUserSettingsStatus> userSettingsStatus;
};
struct UserSettingsSystemBuilder final
    : SystemBuilder<UserSettingsSystem, RequestFactory, IFriendsCache, IAccount, IApplicationLifeCycleEvents,
                    ICloudSynchronizer, UserSettingsInitializationData, IUserSettingsProvider, ISystemInfo, IAnalytics,
                    IUserDeletion> {
    UserSettingsSystem Build();
};
