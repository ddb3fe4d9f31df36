// For features that bring nothing to download: in tests, and in samples.
#pragma once

#include "liveops/features/FeatureAssets.h"
#include "liveops/features/manager/FeatureManager.h"
#include "liveops/features/prerequisites/PrerequisitesFacade.h"

struct NoFeatureBundles final : IFeatureAssetBundles {
    void DownloadAssetBundlesForFeatures(const std::vector<FeatureData>&, const IFeatureManager&) override {}
    bool AreAssetBundlesForFeatureDownloaded(const FeatureData&, const IFeatureTypeHandler&) const override {
        return true;
    }
    Routine GetAssetBundle(std::string, EnumeratorResult<DownloadResult>) override { return {}; }
    DownloadResult LoadAssetBundleFromCache(const std::string&) override { return {}; }
};
struct NoFeatureFiles final : IFeatureUrlFileCaching {
    void CacheUrlFilesForFeatures(const std::vector<FeatureData>&, const IFeatureManager&) override {}
    bool AreUrlFilesForFeatureInstanceCached(const FeatureData&, const IFeatureTypeHandler&) const override {
        return true;
    }
    void DeleteUnusedUrlFiles(const std::vector<FeatureData>&, const IFeatureTypeHandler&) override {}
    std::shared_ptr<Texture> LoadTextureFromCache(const IFeatureTypeHandler&, const std::string&) const override {
        return std::make_shared<Texture>();  // what a broken picture becomes
    }
};

inline std::shared_ptr<FeatureManager> MakeFeatureManager(
    std::shared_ptr<IUserSettings> settings, std::shared_ptr<ITimeTracker> timeTracker,
    std::shared_ptr<IVantrelDateTime> clock, std::shared_ptr<IAnalytics> analytics,
    std::shared_ptr<LocalNotifications::IScheduler> notifications =
        std::make_shared<LocalNotifications::NotificationList>(),
    std::shared_ptr<IPrerequisites> prerequisites = {}) {
    if (!prerequisites) prerequisites = std::make_shared<PrerequisitesFacade>(analytics, clock, TimeSpan::FromDays(30));
    return std::make_shared<FeatureManager>(FeatureManagerServices{.settings = std::move(settings),
                                                                   .timeTracker = std::move(timeTracker),
                                                                   .deviceClock = clock,
                                                                   .analytics = analytics,
                                                                   .notifications = std::move(notifications),
                                                                   .prerequisites = std::move(prerequisites),
                                                                   .bundles = std::make_shared<NoFeatureBundles>(),
                                                                   .files = std::make_shared<NoFeatureFiles>()});
}
