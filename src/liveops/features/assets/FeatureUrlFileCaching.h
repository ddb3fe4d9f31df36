#pragma once

#include <deque>
#include <map>

#include "content/UrlCaching.h"
#include "liveops/features/FeatureAssets.h"
#include "runtime/Fiber.h"

// Keeps the files that features name by their address: each type in a cache of its own, so that none deletes another's.
class FeatureUrlFileCaching final : public IFeatureUrlFileCaching {
public:
    explicit FeatureUrlFileCaching(std::shared_ptr<IUrlCacherFactory> cachers) : cachers(std::move(cachers)) {}

    void CacheUrlFilesForFeatures(const std::vector<FeatureData>& features, const IFeatureManager& manager) override;
    bool AreUrlFilesForFeatureInstanceCached(const FeatureData& feature,
                                             const IFeatureTypeHandler& handler) const override;
    void DeleteUnusedUrlFiles(const std::vector<FeatureData>& features, const IFeatureTypeHandler& handler) override;
    std::shared_ptr<Texture> LoadTextureFromCache(const IFeatureTypeHandler& handler,
                                                  const std::string& url) const override;

private:
    struct TypeCache {
        std::shared_ptr<IUrlCacher> cacher;
        std::deque<std::string> waiting;
        std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    };
    TypeCache& CacheOf(const IFeatureTypeHandler& handler) const;
    Routine DownloadWaiting(std::shared_ptr<TypeCache> cache);

    std::shared_ptr<IUrlCacherFactory> cachers;
    mutable std::map<std::string, std::shared_ptr<TypeCache>, std::less<>> caches;
};
