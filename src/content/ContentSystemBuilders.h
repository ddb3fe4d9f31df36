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
class AssetBundleSystemBuilder final
    : public SystemBuilder<AssetBundleSystem, IAnalytics, ICloudSynchronizer, RequestFactory,
                           TargetingParametersHandler, ISystemInfo, CacheFolder> {
public:
    using SystemBuilder::SystemBuilder;
    AssetBundleSystem Build() override;
};

struct ManagedAssetBundleSystem {
    std::shared_ptr<IManagedAssetBundleManager> managedAssetBundleManager;
};
// Newer translations come into use as soon as they are there.
class ManagedAssetBundleSystemBuilder final : public SystemBuilder<ManagedAssetBundleSystem, IAssetBundleDownloader,
                                                                   IAvailableAssetBundleHandler, ILocalizationRuntime> {
public:
    using SystemBuilder::SystemBuilder;
    ManagedAssetBundleSystem Build() override;
};

struct UrlCachingSystem {
    std::shared_ptr<IUrlCacherFactory> urlCacherFactory;
};
class UrlCachingSystemBuilder final : public SystemBuilder<UrlCachingSystem, IAnalytics, CacheFolder> {
public:
    using SystemBuilder::SystemBuilder;
    UrlCachingSystem Build() override;
};
