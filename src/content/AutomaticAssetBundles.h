// Bundles that are known when the game is built: code asks for them by an id, and they lie on a server of their own, or
// in the game itself.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "content/AssetBundles.h"

// The order of the tags doesn't matter.
struct AssetIdentifier {
    std::string Id;  // "season-pass"
    std::vector<std::string> Tags;

    bool IsValid() const;
    int GetHashCode() const;            // two equal tags cancel each other out
    std::string GetFilenameId() const;  // "season_pass-a-b"
};

class IDownloadRequest {
public:
    virtual ~IDownloadRequest() = default;
    virtual Routine Download(EnumeratorResult<DownloadResult> result, std::function<void(float)> onProgress = {}) = 0;
};
class IDownloadRequestFactory {
public:
    virtual ~IDownloadRequestFactory() = default;
    // An error for an id that nobody knows: ask before.
    virtual std::shared_ptr<IDownloadRequest> CreateRequest(const AssetIdentifier& identifier) = 0;
};
class IExistenceQuerier {
public:
    virtual ~IExistenceQuerier() = default;
    virtual bool DoesAssetBundleExist(const AssetIdentifier& identifier) const = 0;
    virtual bool IsAssetBundleCached(const AssetIdentifier& identifier) const = 0;
};
