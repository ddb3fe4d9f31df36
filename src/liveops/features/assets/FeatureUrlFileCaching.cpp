#include "liveops/features/assets/FeatureUrlFileCaching.h"

#include <algorithm>

#include "base/Lists.h"
#include "liveops/features/FeatureTypeHandler.h"

FeatureUrlFileCaching::TypeCache& FeatureUrlFileCaching::CacheOf(const IFeatureTypeHandler& handler) const {
    auto& cache = caches[std::string(handler.FeatureType())];
    if (!cache) {
        cache = std::make_shared<TypeCache>();
        cache->cacher = cachers->Create(std::string(handler.FeatureType()));
    }
    return *cache;
}

void FeatureUrlFileCaching::CacheUrlFilesForFeatures(const std::vector<FeatureData>& features,
                                                     const IFeatureManager& manager) {
    for (const auto& handler : manager.GetAllFeatureHandlers()) {
        const auto* needing = dynamic_cast<const IFeatureUrlFileHandler*>(handler.get());
        if (!needing) continue;
        TypeCache& cache = CacheOf(*handler);
        for (const FeatureData& feature : features) {
            if (feature.Type != handler->FeatureType()) continue;
            for (std::string& url : needing->GetUrlsToCache(feature)) {
                if (!cache.cacher->IsCached(url) && !Contains(cache.waiting, url))
                    cache.waiting.push_back(std::move(url));
            }
        }
        if (cache.fiber->IsTerminated() && !cache.waiting.empty())
            cache.fiber->Start(DownloadWaiting(caches[std::string(handler->FeatureType())]));
    }
}

// Downloads that fail are tried again with the next schedule.
Routine FeatureUrlFileCaching::DownloadWaiting(std::shared_ptr<TypeCache> cache) {
    while (!cache->waiting.empty()) {
        EnumeratorResult<bool> isSuccessful;
        co_yield cache->cacher->Cache(cache->waiting.front(), isSuccessful);
        cache->waiting.pop_front();
    }
}

bool FeatureUrlFileCaching::AreUrlFilesForFeatureInstanceCached(const FeatureData& feature,
                                                                const IFeatureTypeHandler& handler) const {
    const auto* needing = dynamic_cast<const IFeatureUrlFileHandler*>(&handler);
    return !needing || std::ranges::all_of(needing->GetUrlsToCache(feature), [&](const std::string& url) {
        return CacheOf(handler).cacher->IsCached(url);
    });
}

void FeatureUrlFileCaching::DeleteUnusedUrlFiles(const std::vector<FeatureData>& features,
                                                 const IFeatureTypeHandler& handler) {
    const auto* needing = dynamic_cast<const IFeatureUrlFileHandler*>(&handler);
    if (!needing) return;
    IUrlCacher& cacher = *CacheOf(handler).cacher;
    std::vector<std::filesystem::path> used;
    for (const FeatureData& feature : features) {
        for (const std::string& url : needing->GetUrlsToCache(feature)) used.push_back(cacher.GetCachePath(url));
    }
    for (const std::filesystem::path& path : cacher.GetAllCached()) {
        if (!Contains(used, path)) cacher.Delete(path);
    }
}

std::shared_ptr<Texture> FeatureUrlFileCaching::LoadTextureFromCache(const IFeatureTypeHandler& handler,
                                                                     const std::string& url) const {
    const bool isAble = dynamic_cast<const IFeatureUrlFileHandler*>(&handler);
    return isAble ? CacheOf(handler).cacher->LoadTextureFromCache(url) : nullptr;
}
