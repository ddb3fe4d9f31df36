#pragma once

#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "cloud/sync/UserSettings.h"
#include "content/AssetBundles.h"
#include "content/UrlCaching.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/features/IFeatureSyncPoints.h"
#include "liveops/features/IPrerequisites.h"
#include "platform/LocalNotifications.h"

struct FeatureManagerSystem {
    std::shared_ptr<IFeatureManager> featureManager;
};
struct FeatureManagerSystemBuilder final
    : SystemBuilder<FeatureManagerSystem, ITimeTracker, IUserSettings, TargetingParametersHandler, IAnalytics,
                    IFeatureSyncPoints, IApplicationLifeCycleEvents, RequestFactory, CloudResponseEvents,
                    ICloudSynchronizer, LocalNotifications::IScheduler, IPrerequisites, IAssetBundleDownloader,
                    IAvailableAssetBundleHandler, IUrlCacherFactory, IConstantsProvider> {
    FeatureManagerSystem Build();
};
