// Has the system ask the player once whether he may be recognised in other apps.
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"
#include "platform/TrackingStatus.h"
#include "privacy/PlayerConsents.h"

struct AppTrackingSystem {
    std::shared_ptr<ITrackingStatus> trackingStatus;
};
struct AppTrackingSystemBuilder final
    : SystemBuilder<AppTrackingSystem, IAnalytics, ISystemInfo, IConfigurationManager, IPlayerConsentRegistry> {
    AppTrackingSystem Build();
};
