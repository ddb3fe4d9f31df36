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
    const auto& stamps = data->cacheTimeStamps;
    // A date later than now comes from a clock that was ahead. Such a file goes first, or it would stay for years.
    const auto lastUse = [now = clock->UtcNow()](const auto& entry) {
        return entry.second > now ? DateTime() : entry.second;
    };
    const auto oldest = std::ranges::min_element(stamps, {}, lastUse);
    if (oldest != stamps.end()) Delete(std::string(oldest->first));
}

void LimitedUrlCacher::Delete(const std::string& url) {
    cacher->Delete(GetCachePath(url));
    data->cacheTimeStamps.erase(url);
    data.Save();
}
