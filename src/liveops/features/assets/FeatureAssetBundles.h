#pragma once

#include <deque>

#include "content/AssetBundles.h"
#include "liveops/features/FeatureAssets.h"
#include "runtime/Fiber.h"

// Downloads the bundles that features need, one after another, into the cache.
class FeatureAssetBundles final : public IFeatureAssetBundles {
public:
    FeatureAssetBundles(std::shared_ptr<IAssetBundleDownloader> downloader,
                        std::shared_ptr<IAvailableAssetBundleHandler> offered);

    void DownloadAssetBundlesForFeatures(const std::vector<FeatureData>& features,
                                         const IFeatureManager& manager) override;
    bool AreAssetBundlesForFeatureDownloaded(const FeatureData& feature,
                                             const IFeatureTypeHandler& handler) const override;
    Routine GetAssetBundle(std::string name, EnumeratorResult<DownloadResult> result) override;
    DownloadResult LoadAssetBundleFromCache(const std::string& name) override;

private:
    std::string UrlOf(const std::string& name) const;  // empty when nobody offers it
    bool IsAssetBundleDownloaded(const std::string& name) const;
    Routine DownloadWaiting();

    std::shared_ptr<IAssetBundleDownloader> downloader;
    std::shared_ptr<IAvailableAssetBundleHandler> offered;
    std::deque<std::string> waiting;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    Subscription updated;
};
