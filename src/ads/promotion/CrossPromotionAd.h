// An advertisement for another game of ours, and how one of each kind is kept ready: the retriever holds it, the
// updater decides when to ask for another one.
#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>

#include "ads/IRewardedVideoPresenter.h"
#include "ads/promotion/AdServer.h"
#include "engine/render/Texture.h"
#include "platform/StoreLauncher.h"

struct CrossPromotionAdCreative {
    struct Resolution {
        int width = 0, height = 0;
        static void Describe(auto& type) { type.Json("width", &Resolution::width).Json("height", &Resolution::height); }
    };

    std::string id, url, name;
    Resolution resolution;
    int duration = 0;  // of a video, in milliseconds

    static void Describe(auto& type) {
        type.Json("id", &CrossPromotionAdCreative::id)
            .Json("url", &CrossPromotionAdCreative::url)
            .Json("name", &CrossPromotionAdCreative::name)
            .Json("resolution", &CrossPromotionAdCreative::resolution)
            .Json("duration", &CrossPromotionAdCreative::duration);
    }
};

// The game is never wider than it is high.
struct CrossPromotionAdAsset {
    std::optional<CrossPromotionAdCreative> portrait, landscape;
    const std::optional<CrossPromotionAdCreative>& Chosen() const { return portrait ? portrait : landscape; }
    static void Describe(auto& type) {
        type.Json("portrait", &CrossPromotionAdAsset::portrait).Json("landscape", &CrossPromotionAdAsset::landscape);
    }
};

struct CrossPromotionAdMetaData {
    std::string requestId, campaignId, packageName;
    CrossPromotionAdAsset image, video;  // interstitials have no video
    std::string attributionToken, creativeName;

    bool IsValid() const { return IsPackageName(packageName) && image.Chosen(); }
    static void Describe(auto& type) {
        type.Json("requestId", &CrossPromotionAdMetaData::requestId)
            .Json("campaignId", &CrossPromotionAdMetaData::campaignId)
            .Json("packageName", &CrossPromotionAdMetaData::packageName)
            .Json("assetImage", &CrossPromotionAdMetaData::image)
            .Json("assetVideo", &CrossPromotionAdMetaData::video)
            .Json("singularToken", &CrossPromotionAdMetaData::attributionToken)
            .Json("adjustCreativeName", &CrossPromotionAdMetaData::creativeName);
    }
};

class ICrossPromotionAd {
public:
    virtual ~ICrossPromotionAd() = default;
    // Downloads what is missing of its files. As a cache loads one at a time, it takes several calls for several.
    virtual void EnsureIsCached() = 0;
    virtual bool IsCached() const = 0;
    virtual void DeleteFiles() = 0;  // one is damaged: they have to be downloaded anew
    virtual bool HasExpired() = 0;
    virtual bool CanShowInThisSession() const = 0;

    virtual Routine GetImage(EnumeratorResult<std::shared_ptr<Texture>> image) const = 0;  // null when it is none
    virtual std::filesystem::path GetVideoPath() const = 0;
    virtual const CrossPromotionAdCreative& GetVideoCreative() const = 0;

    // For analytics, and for the partners who count.
    virtual void ReportAsShown(AdGroupContext placement) = 0;
    virtual void ReportAsClicked(AdGroupContext placement) = 0;
    virtual void ReportAsCompletedWatching(AdGroupContext placement) = 0;  // it counts for this session, too
    virtual void ReportAsClosed(AdGroupContext placement) = 0;
    virtual void ReportAsFrozen(int videoFrame) = 0;

    // Starts the game, or opens its page in the store; it is told when that is done.
    virtual void SendToStoreOrLaunchGame(AdGroupContext placement, Callback onComplete) = 0;
};

// What a tap on one does, wherever it is shown. It stays: the player may come back to it.
void OpenPromotedGame(std::shared_ptr<ICrossPromotionAd> ad, AdGroupContext placement);

class ICrossPromotionAdRetriever {
public:
    virtual ~ICrossPromotionAdRetriever() = default;
    virtual std::shared_ptr<ICrossPromotionAd> GetPromotion() const = 0;             // null when it holds none
    virtual std::shared_ptr<ICrossPromotionAd> GetPresentablePromotion() const = 0;  // that can be shown at once
    virtual bool IsRequesting() const = 0;  // false while a level keeps the answer away
    // Lets go of the one it holds. Who shows an advertisement asks for the next one at once, and holds on to his.
    virtual void RequestNewPromotion() = 0;
    virtual void UpdateCrossPromotionAd() = 0;  // whenever one may be needed soon
};

// How many have been watched since the player came back to the game.
class IAdSession {
public:
    virtual ~IAdSession() = default;
    virtual void IncrementNumberOfTimesShown() = 0;
    virtual bool CanShowInThisSession() const = 0;
};
