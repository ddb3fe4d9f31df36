// What a map shows, but the game hasn't got: elements and large pictures, each in a bundle of its own that is fetched
// once it comes near the window. Its file bears the name of the element or picture, and is found while somebody holds
// the bundle.
#pragma once

#include "content/AutomaticAssetBundles.h"

class IMapAssetBundles {
public:
    virtual ~IMapAssetBundles() = default;
    virtual bool IsAssetBundleElementCached(const std::string& templateName) const = 0;
    // Each of these runs one download at a time. End the routine when you no longer need the content.
    virtual Routine DownloadAssetBundleElement(std::string templateName, EnumeratorResult<DownloadResult> result) = 0;
    virtual Routine DownloadBigMapSegment(std::string imageName, EnumeratorResult<DownloadResult> result) = 0;
};

class MapAutomaticAssetBundleManager final : public IMapAssetBundles {
public:
    MapAutomaticAssetBundleManager(std::shared_ptr<IExistenceQuerier> existence,
                                   std::shared_ptr<IDownloadRequestFactory> requests)
        : existence(std::move(existence)), requests(std::move(requests)) {}

    bool IsAssetBundleElementCached(const std::string& templateName) const override;
    Routine DownloadAssetBundleElement(std::string templateName, EnumeratorResult<DownloadResult> result) override;
    Routine DownloadBigMapSegment(std::string imageName, EnumeratorResult<DownloadResult> result) override;

private:
    Routine Download(AssetIdentifier identifier, std::shared_ptr<bool> isBusy, EnumeratorResult<DownloadResult> result);

    std::shared_ptr<IExistenceQuerier> existence;
    std::shared_ptr<IDownloadRequestFactory> requests;
    std::map<std::string, std::weak_ptr<AssetBundle>> inUse;  // by the ids of the bundles
    std::shared_ptr<bool> isElementUnderway = std::make_shared<bool>(), isSegmentUnderway = std::make_shared<bool>();
};
