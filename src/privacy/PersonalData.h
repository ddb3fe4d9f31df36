// Keeps the backend informed of who the player is: his names, his account and his device. It hears of them when one has
// changed since the last time, and not otherwise. This device keeps no more than a digest of them.
#pragma once

#include <memory>

#include "accounts/SocialAccount.h"
#include "analytics/Analytics.h"
#include "analytics/CrashReporting.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"
#include "platform/SystemInfo.h"
#include "platform/TrackingStatus.h"

class IPersonalData {
public:
    virtual ~IPersonalData() = default;
    virtual bool Update() = 0;  // whether there was something new to tell
};

struct PersonalDataSystem {
    std::shared_ptr<IPersonalData> personalData;
};
class PersonalDataSystemBuilder final
    : public SystemBuilder<PersonalDataSystem, IAccount, ISystemInfo, IFacebookCache, ICrashReporterPlugin,
                           ITrackingStatus, IAnalytics, IApplicationLifeCycleEvents> {
public:
    using SystemBuilder::SystemBuilder;
    PersonalDataSystem Build() override;
};
