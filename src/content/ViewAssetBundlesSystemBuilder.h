#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "content/AutomaticAssetBundles.h"
#include "content/ViewAssetBundles.h"

struct ViewAssetBundlesSystem {
    std::shared_ptr<IAssetsDownloaderFactory> assetsDownloaderFactory;
};
struct ViewAssetBundlesSystemBuilder final : SystemBuilder<ViewAssetBundlesSystem, IDownloadRequestFactory> {
    ViewAssetBundlesSystem Build();
};
