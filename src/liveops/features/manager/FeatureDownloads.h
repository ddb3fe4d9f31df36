#pragma once

#include <memory>

#include "liveops/features/FeatureAssets.h"
#include "liveops/features/IPrerequisites.h"

// Fetches what must be on this device before a feature can be shown, and tells the handler when a running one lacks
// something.
class FeatureDownloads {
public:
    FeatureDownloads(std::shared_ptr<IPrerequisites> prerequisites, std::shared_ptr<IFeatureAssetBundles> bundles,
                     std::shared_ptr<IFeatureUrlFileCaching> files)
        : prerequisites(std::move(prerequisites)), bundles(std::move(bundles)), files(std::move(files)) {}

    bool AreHere(const FeatureData& feature, const IFeatureTypeHandler& handler) const;
    // Fetches what the offered features need.
    void Update(const std::vector<FeatureData>& available, const IFeatureManager& manager) const;
    void UpdateBundles(const std::vector<FeatureData>& available, const IFeatureManager& manager) const;

private:
    void DeleteUnusedFiles(const std::vector<FeatureData>& available, const IFeatureManager& manager) const;

    std::shared_ptr<IPrerequisites> prerequisites;
    std::shared_ptr<IFeatureAssetBundles> bundles;
    std::shared_ptr<IFeatureUrlFileCaching> files;
};
