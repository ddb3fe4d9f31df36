#pragma once

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/VantrelCloud.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "content/AssetBundles.h"
#include "content/CacheFolder.h"
#include "content/UrlCaching.h"
#include "platform/LocalizationRuntime.h"
#include "platform/SystemInfo.h"

struct AssetBundleSystem {
    std::shared_ptr<IAssetBundleDownloader> assetBundleDownloader;
    std::shared_ptr<IAvailableAssetBundleHandler> availableAssetBundleHandler;
};
struct AssetBundleSystemBuilder final : SystemBuilder<AssetBundleSystem, IAnalytics, ICloudSynchronizer, RequestFactory,
                                                      TargetingParametersHandler, ISystemInfo, CacheFolder> {
    AssetBundleSystem Build();
};

struct ManagedAssetBundleSystem {
    std::shared_ptr<IManagedAssetBundleManager> managedAssetBundleManager;
};
// Newer translations come into use as soon as they are there.
struct ManagedAssetBundleSystemBuilder final : SystemBuilder<ManagedAssetBundleSystem, IAssetBundleDownloader,
                                                             IAvailableAssetBundleHandler, ILocalizationRuntime> {
    ManagedAssetBundleSystem Build();
};

struct UrlCachingSystem {
    std::shared_ptr<IUrlCacherFactory> urlCacherFactory;
};
struct UrlCachingSystemBuilder final : SystemBuilder<UrlCachingSystem, IAnalytics, CacheFolder> {
    UrlCachingSystem Build();
};
