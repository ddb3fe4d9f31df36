// Screens of live events that come later, as bundles of their own. Their templates name built-in ones and atlases by
// path, like all others.
#pragma once

#include "content/AutomaticAssetBundles.h"

class IAssetsDownloader {
public:
    virtual ~IAssetsDownloader() = default;
    Event<> AssetsDownloaded;
    virtual float DownloadProgress() const = 0;  // 0 to 1
    virtual bool AreAllAssetsDownloaded() const = 0;
    virtual std::shared_ptr<::AssetBundle> AssetBundle() const = 0;  // null before
    virtual void StartDownload() = 0;                                // once; after a failure it can be tried again
};

class IAssetsDownloaderFactory {
public:
    virtual ~IAssetsDownloaderFactory() = default;
    virtual std::shared_ptr<IAssetsDownloader> CreateAssetsDownloader(AssetIdentifier identifier) = 0;
};
