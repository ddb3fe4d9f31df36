#include "liveops/features/assets/FeatureAssetBundles.h"

#include <algorithm>

#include "liveops/features/FeatureTypeHandler.h"

FeatureAssetBundles::FeatureAssetBundles(std::shared_ptr<IAssetBundleDownloader> downloader,
                                         std::shared_ptr<IAvailableAssetBundleHandler> given)
    : downloader(std::move(downloader)), offered(std::move(given)) {
    updated = offered->AvailableAssetBundlesUpdated.Subscribe([this] { AvailableAssetBundlesUpdated.Raise(); });
}

std::string FeatureAssetBundles::UrlOf(const std::string& name) const {
    const auto found = offered->AvailableAssetBundles().find(name);
    return found == offered->AvailableAssetBundles().end() ? "" : found->second.Url;
}

bool FeatureAssetBundles::IsAssetBundleDownloaded(const std::string& name) const {
    return downloader->IsAssetBundleCached(UrlOf(name));
}

bool FeatureAssetBundles::AreAssetBundlesForFeatureDownloaded(const FeatureData& feature,
                                                              const IFeatureTypeHandler& handler) const {
    const auto* needing = dynamic_cast<const IFeatureAssetBundleHandler*>(&handler);
    return !needing || std::ranges::all_of(needing->GetAssetBundles(feature),
                                           [this](const std::string& name) { return IsAssetBundleDownloaded(name); });
}

void FeatureAssetBundles::DownloadAssetBundlesForFeatures(const std::vector<FeatureData>& features,
                                                          const IFeatureManager& manager) {
    for (const FeatureData& feature : features) {
        for (const auto& handler : manager.GetAllFeatureHandlers()) {
            const auto* needing = dynamic_cast<const IFeatureAssetBundleHandler*>(handler.get());
            if (!needing || handler->FeatureType() != feature.Type) continue;
            for (std::string& name : needing->GetAssetBundles(feature)) {
                if (!IsAssetBundleDownloaded(name)) waiting.push_back(std::move(name));
            }
        }
    }
    if (fiber->IsTerminated() && !waiting.empty()) fiber->Start(DownloadWaiting());
}

// Downloads that fail are tried again with the next schedule.
Routine FeatureAssetBundles::DownloadWaiting() {
    while (!waiting.empty()) {
        const std::string name = waiting.front();
        waiting.pop_front();
        if (IsAssetBundleDownloaded(name)) continue;
        EnumeratorResult<DownloadResult> result;
        co_yield GetAssetBundle(name, result);
    }
}

Routine FeatureAssetBundles::GetAssetBundle(std::string name, EnumeratorResult<DownloadResult> result) {
    if (!offered->AvailableAssetBundles().contains(name)) {
        result.value.error = "AssetBundle : '" + name + "' is not available.";
    } else if (UrlOf(name).empty()) {
        result.value.error = "Url for AssetBundle : '" + name + "' is Null or Empty.";
    } else {
        co_yield downloader->DownloadAssetBundle(UrlOf(name), result);
    }
}

DownloadResult FeatureAssetBundles::LoadAssetBundleFromCache(const std::string& name) {
    if (!IsAssetBundleDownloaded(name)) return {nullptr, "AssetBundle '" + name + "' was not downloaded."};
    return downloader->LoadAssetBundle(UrlOf(name));
}
