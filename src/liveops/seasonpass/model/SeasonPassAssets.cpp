#include "liveops/seasonpass/model/SeasonPassAssets.h"

SeasonPassAssets::SeasonPassAssets(const IExistenceQuerier& bundles, IAssetsDownloaderFactory& downloaders) {
    const AssetIdentifier screens{"season-pass", {}};
    if (bundles.DoesAssetBundleExist(screens)) downloader = downloaders.CreateAssetsDownloader(screens);
}
