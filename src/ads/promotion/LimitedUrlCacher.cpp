#include "ads/promotion/LimitedUrlCacher.h"

#include <algorithm>

void LimitedUrlCacher::EnsureAssetIsCached(const std::string& url) {
    if (IsCached(url))
        MarkAsUsed(url);
    else if (fiber->IsTerminated())
        fiber->Start(Download(url));
}

Routine LimitedUrlCacher::Download(std::string url) {
    if (data->cacheTimeStamps.size() >= limit) RemoveLeastRecentlyUsed();
    const EnumeratorResult<bool> isSuccessful;
    co_yield cacher->Cache(url, isSuccessful);
    if (isSuccessful.value) MarkAsUsed(url);
}

void LimitedUrlCacher::MarkAsUsed(const std::string& url) {
    data->cacheTimeStamps[url] = clock->UtcNow();
    data.Save();
}

void LimitedUrlCacher::RemoveLeastRecentlyUsed() {
    auto& stamps = data->cacheTimeStamps;
    for (auto& [url, lastUse] : stamps) PutRight(lastUse, clock->UtcNow());
    const auto oldest = std::ranges::min_element(stamps, {}, [](const auto& entry) { return entry.second; });
    if (oldest != stamps.end()) Delete(std::string(oldest->first));
}

void LimitedUrlCacher::Delete(const std::string& url) {
    cacher->Delete(GetCachePath(url));
    data->cacheTimeStamps.erase(url);
    data.Save();
}
