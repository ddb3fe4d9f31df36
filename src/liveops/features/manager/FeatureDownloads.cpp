#include "liveops/features/manager/FeatureDownloads.h"

#include <algorithm>

namespace {

template <class Needing>
void TellOfHidden(const IFeatureManager& manager, const auto& isHere) {
    for (const auto& handler : manager.GetAllFeatureHandlers()) {
        auto* needing = dynamic_cast<Needing*>(handler.get());
        if (!needing) continue;
        for (const FeatureInstance& instance : manager.GetActivatedFeaturesUnfiltered(*handler)) {
            if (!isHere(instance->GetFeatureData(), *handler)) needing->FeatureInstanceWasHidden(instance);
        }
    }
}

}  // namespace

bool FeatureDownloads::AreHere(const FeatureData& feature, const IFeatureTypeHandler& handler) const {
    return prerequisites->IsPrerequisitesFulfilledForContext(feature.Id) &&
           bundles->AreAssetBundlesForFeatureDownloaded(feature, handler) &&
           files->AreUrlFilesForFeatureInstanceCached(feature, handler);
}

void FeatureDownloads::Update(const std::vector<FeatureData>& available, const IFeatureManager& manager) const {
    UpdateBundles(available, manager);
    DeleteUnusedFiles(available, manager);
    files->CacheUrlFilesForFeatures(available, manager);
    TellOfHidden<IFeatureUrlFileHandler>(manager,
                                         [this](const FeatureData& feature, const IFeatureTypeHandler& handler) {
                                             return files->AreUrlFilesForFeatureInstanceCached(feature, handler);
                                         });
}

void FeatureDownloads::UpdateBundles(const std::vector<FeatureData>& available, const IFeatureManager& manager) const {
    bundles->DownloadAssetBundlesForFeatures(available, manager);
    TellOfHidden<IFeatureAssetBundleHandler>(manager,
                                             [this](const FeatureData& feature, const IFeatureTypeHandler& handler) {
                                                 return bundles->AreAssetBundlesForFeatureDownloaded(feature, handler);
                                             });
}

void FeatureDownloads::DeleteUnusedFiles(const std::vector<FeatureData>& available,
                                         const IFeatureManager& manager) const {
    for (const auto& handler : manager.GetAllFeatureHandlers()) {
        std::vector<FeatureData> known;
        std::ranges::copy_if(available, std::back_inserter(known),
                             [&](const FeatureData& feature) { return feature.Type == handler->FeatureType(); });
        for (const FeatureInstance& instance : manager.GetActivatedFeaturesUnfiltered(*handler))
            known.push_back(instance->GetFeatureData());
        files->DeleteUnusedUrlFiles(known, *handler);
    }
}
