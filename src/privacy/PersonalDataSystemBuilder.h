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
#include "privacy/PersonalData.h"

struct PersonalDataSystem {
    std::shared_ptr<IPersonalData> personalData;
};
struct PersonalDataSystemBuilder final
    : SystemBuilder<PersonalDataSystem, IAccount, ISystemInfo, IFacebookCache, ICrashReporterPlugin, ITrackingStatus,
                    IAnalytics, IApplicationLifeCycleEvents> {
    PersonalDataSystem Build();
};
