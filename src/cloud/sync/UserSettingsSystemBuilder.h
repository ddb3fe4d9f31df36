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
#include "cloud/sync/UserSettingsManager.h"
#include "cloud/sync/UserSettingsProvider.h"
#include "cloud/sync/UserSynchronization.h"
#include "platform/SystemInfo.h"

struct CompatibilityStatus {
    bool isSynchronizationEnabled = true;
    std::string requiredApplicationVersion;  // at least; empty while all is well
};

// Whether this version of the game is new enough for the player's settings.
class IUserSettingsStatus {
public:
    virtual ~IUserSettingsStatus() = default;
    virtual CompatibilityStatus GetCompatibilityStatus() const = 0;
    Event<CompatibilityStatus> compatibilityStatusUpdated;
};

struct UserSettingsSystem {
    std::shared_ptr<IUserSettings> userSettings;
    std::shared_ptr<IUserSettingsCloudSynchronizer> userSettingsCloudSynchronizer;
    std::shared_ptr<IUserSettingsGetterFactory> userSettingsGetterFactory;
    std::shared_ptr<IUserSettingsStatus> userSettingsStatus;
};
class UserSettingsSystemBuilder final
    : public SystemBuilder<UserSettingsSystem, RequestFactory, IFriendsCache, IAccount, IApplicationLifeCycleEvents,
                           ICloudSynchronizer, UserSettingsInitializationData, IUserSettingsProvider, ISystemInfo,
                           IAnalytics, IUserDeletion> {
public:
    using SystemBuilder::SystemBuilder;
    UserSettingsSystem Build() override;
};
