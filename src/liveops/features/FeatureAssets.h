// What features need on this device before they can be shown: bundles and single files that are downloaded.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "content/AssetBundles.h"
#include "engine/render/Texture.h"
#include "liveops/features/FeatureTypeHandler.h"

class IFeatureAssetBundles {
public:
    virtual ~IFeatureAssetBundles() = default;
    Event<> AvailableAssetBundlesUpdated;  // the backend offers others
    virtual void DownloadAssetBundlesForFeatures(const std::vector<FeatureData>& features,
                                                 const IFeatureManager& manager) = 0;
    virtual bool AreAssetBundlesForFeatureDownloaded(const FeatureData& feature,
                                                     const IFeatureTypeHandler& handler) const = 0;
    virtual Routine GetAssetBundle(std::string name, EnumeratorResult<DownloadResult> result) = 0;
    virtual DownloadResult LoadAssetBundleFromCache(const std::string& name) = 0;
};

class IFeatureUrlFileCaching {
public:
    virtual ~IFeatureUrlFileCaching() = default;
    virtual void CacheUrlFilesForFeatures(const std::vector<FeatureData>& features, const IFeatureManager& manager) = 0;
    virtual bool AreUrlFilesForFeatureInstanceCached(const FeatureData& feature,
                                                     const IFeatureTypeHandler& handler) const = 0;
    // Deletes cached files that none of these instances uses. Pass all known instances of the type.
    virtual void DeleteUnusedUrlFiles(const std::vector<FeatureData>& features, const IFeatureTypeHandler& handler) = 0;
    virtual std::shared_ptr<Texture> LoadTextureFromCache(const IFeatureTypeHandler& handler,
                                                          const std::string& url) const = 0;
};
