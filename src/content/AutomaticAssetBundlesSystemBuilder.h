#pragma once

#include <memory>

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "content/AssetBundles.h"
#include "content/AutomaticAssetBundles.h"

struct AutomaticAssetBundlesSystem {
    std::shared_ptr<IDownloadRequestFactory> requestFactory;
    std::shared_ptr<IExistenceQuerier> existenceQuerier;
};
struct AutomaticAssetBundlesSystemBuilder final
    : SystemBuilder<AutomaticAssetBundlesSystem, IAssetBundleDownloader, IConstantsProvider> {
    AutomaticAssetBundlesSystem Build();
};
