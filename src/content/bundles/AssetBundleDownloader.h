#pragma once

#include "analytics/Analytics.h"
#include "cloud/client/VantrelRequest.h"
#include "content/bundles/BundleCache.h"

class AssetBundleDownloader final : public IAssetBundleDownloader {
public:
    AssetBundleDownloader(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IWebRequestFactory> web,
                          const std::filesystem::path& folder)
        : analytics(std::move(analytics)), web(std::move(web)), cache(folder) {}

    // Sets the handler whose bundles are named by their ids in reports.
    void SetOffered(std::weak_ptr<IAvailableAssetBundleHandler> handler) { offered = std::move(handler); }

    bool IsAssetBundleCached(const std::string& url) const override { return cache.Contains(url); }
    Routine DownloadAssetBundle(std::string url, EnumeratorResult<DownloadResult> result,
                                std::function<void(float)> onProgress, std::string id) override;
    Routine UnpackBuiltIn(std::string file, EnumeratorResult<DownloadResult> result) override;
    DownloadResult LoadAssetBundle(const std::string& url, const std::string& id) override;

private:
    std::string IdOf(const std::string& url, const std::string& id) const;

    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IWebRequestFactory> web;
    std::weak_ptr<IAvailableAssetBundleHandler> offered;
    BundleCache cache;
};
