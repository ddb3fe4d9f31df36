#pragma once

#include "content/ViewAssetBundles.h"

// The screens of the season are built in (assets/Resources/SeasonPass). A bundle "season-pass" may bring others: where
// AutomaticAssetBundleUrlDatabase.xml names one, no screen comes by itself before it is there.
class SeasonPassAssets final {
public:
    SeasonPassAssets() = default;  // for samples and tests: nothing is downloaded
    SeasonPassAssets(const IExistenceQuerier& bundles, IAssetsDownloaderFactory& downloaders);

    bool AreAssetsReady() const { return !downloader || downloader->AreAllAssetsDownloaded(); }
    // Does nothing while it runs, or when they are there.
    void StartDownload() {
        if (downloader) downloader->StartDownload();
    }

private:
    std::shared_ptr<IAssetsDownloader> downloader;  // null without a bundle
    Subscription arrived;                           // its screens take the place of the built-in ones
};
