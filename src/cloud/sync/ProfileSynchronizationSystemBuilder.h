#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/ProfileSynchronization.h"

struct ProfileSynchronizationSystem {
    std::shared_ptr<PublicDataProvider> publicDataProvider;
    std::shared_ptr<IProfileAccess> profileAccess;
};
struct ProfileSynchronizationSystemBuilder final
    : SystemBuilder<ProfileSynchronizationSystem, ICloudSynchronizer, RequestFactory, IAnalytics> {
    ProfileSynchronizationSystem Build();
};
