#include "map/MapAssetBundles.h"

#include "content/AssetBundle.h"

namespace {

AssetIdentifier ElementBundle(const std::string& templateName) { return {"assetBundleElement_" + templateName, {}}; }

}  // namespace

bool MapAutomaticAssetBundleManager::IsAssetBundleElementCached(const std::string& templateName) const {
    const AssetIdentifier identifier = ElementBundle(templateName);
    return existence->DoesAssetBundleExist(identifier) && existence->IsAssetBundleCached(identifier);
}

Routine MapAutomaticAssetBundleManager::DownloadAssetBundleElement(std::string templateName,
                                                                   EnumeratorResult<DownloadResult> result) {
    result.value.error = "Map Element not present in available asset bundles.";
    if (const AssetIdentifier identifier = ElementBundle(templateName); existence->DoesAssetBundleExist(identifier))
        co_yield Download(identifier, isElementUnderway, result);
}

Routine MapAutomaticAssetBundleManager::DownloadBigMapSegment(std::string imageName,
                                                              EnumeratorResult<DownloadResult> result) {
    result.value.error = "Big map segment not present in available asset bundles.";
    if (const AssetIdentifier identifier{imageName, {}}; existence->DoesAssetBundleExist(identifier))
        co_yield Download(identifier, isSegmentUnderway, result);
}

Routine MapAutomaticAssetBundleManager::Download(AssetIdentifier identifier, std::shared_ptr<bool> isBusy,
                                                 EnumeratorResult<DownloadResult> result) {
    while (*isBusy) co_yield NextFrame{};
    *isBusy = true;
    co_yield OnExit{[isBusy] { *isBusy = false; }};
    result.value = {inUse[identifier.Id].lock(), {}};
    if (result.value.assetBundle) co_return;
    co_yield requests->CreateRequest(identifier)->Download(result);
    if (!result.value.Success()) co_return;
    result.value.assetBundle->Mount();
    inUse[identifier.Id] = result.value.assetBundle;
}
