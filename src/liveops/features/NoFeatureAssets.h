// For features that bring nothing to download: in tests, and in samples.
#pragma once

#include "liveops/features/FeatureAssets.h"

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
        return nullptr;
    }
};
