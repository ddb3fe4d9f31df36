#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "content/AutomaticAssetBundles.h"
#include "content/ViewAssetBundles.h"

struct ViewAssetBundlesSystem {
    std::shared_ptr<IAssetsDownloaderFactory> assetsDownloaderFactory;
};
class ViewAssetBundlesSystemBuilder final : public SystemBuilder<ViewAssetBundlesSystem, IDownloadRequestFactory> {
public:
    using SystemBuilder::SystemBuilder;
    ViewAssetBundlesSystem Build() override;
};
