#include "content/bundles/AssetBundleDownloader.h"

#include "analytics/ClientErrorEvent.h"
#include "engine/assets/Resources.h"

namespace {

struct BundleEvent {
    std::string assetBundleUrl, assetBundleId;
    static void Describe(auto& type) {
        type.Parameter("AssetBundleUrl", &BundleEvent::assetBundleUrl)
            .Parameter("AssetBundleId", &BundleEvent::assetBundleId);
    }
};
struct AssetBundleDownloadStartedEvent final : BundleEvent {
    static void Describe(auto& type) {
        type.template Extends<BundleEvent>().With(AnalyticsEvent{"assetBundleDownloadStarted"});
    }
};
struct AssetBundleDownloadCompletedEvent final : BundleEvent {
    int bytesDownloaded = 0;
    static void Describe(auto& type) {
        type.template Extends<BundleEvent>()
            .With(AnalyticsEvent{"assetBundleDownloadCompleted"})
            .Parameter("BytesDownloaded", &AssetBundleDownloadCompletedEvent::bytesDownloaded);
    }
};
constexpr char downloadFailed[] = "assetBundleDownloadFailed", loadFailed[] = "assetBundleLoadFromCacheFailed";
template <const char* name>
struct BundleFailedEvent final : BundleEvent {
    std::string downloadError;
    static void Describe(auto& type) {
        type.template Extends<BundleEvent>()
            .With(AnalyticsEvent{name})
            .Parameter("DownloadError", &BundleFailedEvent::downloadError);
    }
};

}  // namespace

std::string AssetBundleDownloader::IdOf(const std::string& url, const std::string& id) const {
    if (!id.empty()) return id;
    if (const auto present = offered.lock()) {
        for (const auto& [name, bundle] : present->AvailableAssetBundles()) {
            if (bundle.Url == url && !bundle.ExternalId.empty()) return bundle.ExternalId;
        }
    }
    return "UnavailableId";
}

Routine AssetBundleDownloader::DownloadAssetBundle(std::string url, EnumeratorResult<DownloadResult> result,
                                                   std::function<void(float)> onProgress, std::string id) {
    const BundleEvent about{url, IdOf(url, id)};
    std::string problem;
    if (!cache.Load(url)) {
        analytics->LogEvent(AssetBundleDownloadStartedEvent{about});
        if (!url.starts_with("https://")) {
            problem = "the address is no https one";
        } else {
            const auto request = web->CreateRequest({.url = url, .largestAnswer = 256 << 20});
            while (!request->IsDone()) {
                if (onProgress) onProgress(request->Progress());
                co_yield NextFrame{};
            }
            problem = request->Error();
            if (problem.empty()) {
                EnumeratorResult<std::string> stored;
                co_yield cache.Store(url, request->Text(), stored);
                problem = stored.value;
                if (problem.empty())
                    analytics->LogEvent(
                        AssetBundleDownloadCompletedEvent{about, static_cast<int>(request->ReceivedBytes())});
                else
                    analytics->LogEvent(ClientErrorEvent::Here("NullAssetBundleDownloaded", url, about.assetBundleId));
            }
        }
    }
    if (onProgress) onProgress(1);
    if (problem.empty()) {
        result.value = {cache.Load(url), {}};
    } else {
        analytics->LogEvent(BundleFailedEvent<downloadFailed>{about, problem});
        result.value = {nullptr, "Failed to download asset bundle. Url: " + url + ". Error: " + problem};
    }
}

Routine AssetBundleDownloader::UnpackBuiltIn(std::string file, EnumeratorResult<DownloadResult> result) {
    EnumeratorResult<std::string> problem;
    if (!cache.Load(file)) {
        const auto packed = Resources::LoadBytes("Bundles/" + file);
        if (packed)
            co_yield cache.Store(file, *packed, problem);
        else
            problem.value = "the game hasn't got it";
    }
    result.value = {cache.Load(file), problem.value};
}

DownloadResult AssetBundleDownloader::LoadAssetBundle(const std::string& url, const std::string& id) {
    if (auto bundle = cache.Load(url)) return {std::move(bundle), {}};
    const std::string problem = "AssetBundle '" + url + "' failed to load, because it was not cached.";
    analytics->LogEvent(BundleFailedEvent<loadFailed>{{url, IdOf(url, id)}, problem});
    return {nullptr, problem};
}
