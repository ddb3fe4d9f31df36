#include "liveops/seasonpass/model/SeasonPassAssets.h"

#include "content/AssetBundle.h"

SeasonPassAssets::SeasonPassAssets(const IExistenceQuerier& bundles, IAssetsDownloaderFactory& downloaders) {
    const AssetIdentifier screens{"season-pass", {}};
    if (!bundles.DoesAssetBundleExist(screens)) return;
    downloader = downloaders.CreateAssetsDownloader(screens);
    arrived = downloader->AssetsDownloaded.Subscribe([this] { downloader->AssetBundle()->Mount(); });
}
