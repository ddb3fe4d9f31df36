// Bundles of baked assets that the backend offers. Once one is loaded, its files are found like those that are built
// in.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "base/Event.h"
#include "platform/ManagedBundles.h"
#include "runtime/Routine.h"

// A bundle whose files can be found. It goes with the last one who holds it; what was loaded from it stays.
class AssetBundle;

struct DownloadResult {
    std::shared_ptr<AssetBundle> assetBundle;
    std::string error;
    bool Success() const { return error.empty() && assetBundle; }
};

class IAssetBundleDownloader {
public:
    virtual ~IAssetBundleDownloader() = default;
    virtual bool IsAssetBundleCached(const std::string& url) const = 0;
    // From the cache when it is there. The id names it in reports.
    virtual Routine DownloadAssetBundle(std::string url, EnumeratorResult<DownloadResult> result,
                                        std::function<void(float)> onProgress = {}, std::string id = {}) = 0;
    virtual Routine UnpackBuiltIn(std::string file, EnumeratorResult<DownloadResult> result) = 0;  // Resources/Bundles
    virtual DownloadResult LoadAssetBundle(const std::string& url, const std::string& id = {}) = 0;  // from the cache
};

// What the backend offers now, by name.
class IAvailableAssetBundleHandler {
public:
    virtual ~IAvailableAssetBundleHandler() = default;
    Event<> AvailableAssetBundlesUpdated;
    virtual const std::map<std::string, AssetBundleInfo>& AvailableAssetBundles() const = 0;
};
