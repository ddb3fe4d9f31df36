#include "ads/promotion/CrossPromotionAd.h"

#include "ads/promotion/DownloadedPicture.h"
#include "ads/promotion/PromotionChannel.h"
#include "ads/promotion/PromotionEvents.h"
#include "analytics/ClientErrorEvent.h"
#include "platform/L.h"
#include "ui/Dialogs.h"

namespace {

std::string NameOf(AdType type) { return type == AdType::Interstitial ? "Interstitial" : "Rewarded"; }

std::string_view NameOf(ScreenOrientation orientation) {
    switch (orientation) {
        case ScreenOrientation::Portrait:
            return "Portrait";
        case ScreenOrientation::LandscapeLeft:
            return "LandscapeLeft";
        default:
            return "Unknown";  // a window knows no others
    }
}

std::string ToText(CrossPromotionAdCreative::Resolution resolution) {
    return fmt::format("{}x{}", resolution.width, resolution.height);
}

class CrossPromotionAd final : public ICrossPromotionAd {
public:
    CrossPromotionAd(AdType type, CrossPromotionAdMetaData data, DateTime requestTime,
                     std::shared_ptr<IAdSession> session, std::shared_ptr<const PromotionServices> services)
        : type(type),
          data(std::move(data)),
          requestTime(requestTime),
          session(std::move(session)),
          services(std::move(services)) {}

    void EnsureIsCached() override {
        for (const std::string& url : Urls()) services->GetLimitedUrlCacher(url).EnsureAssetIsCached(url);
    }
    bool IsCached() const override {
        return std::ranges::all_of(
            Urls(), [&](const std::string& url) { return services->GetLimitedUrlCacher(url).IsCached(url); });
    }
    void DeleteFiles() override {
        for (const std::string& url : Urls()) services->GetLimitedUrlCacher(url).Delete(url);
    }
    bool HasExpired() override {
        const DateTime now = services->clock->UtcNow();
        PutRight(requestTime, now);
        return (now - requestTime).TotalSeconds() > services->generalData->GetClientConfiguration().maxAdAge;
    }
    bool CanShowInThisSession() const override { return session->CanShowInThisSession(); }

    Routine GetImage(EnumeratorResult<std::shared_ptr<Texture>> image) const override {
        return ReadDownloadedPicture(PathOf(data.image.Chosen()->url), image);
    }
    std::filesystem::path GetVideoPath() const override { return PathOf(GetVideoCreative().url); }
    const CrossPromotionAdCreative& GetVideoCreative() const override { return data.video.Chosen().value(); }

    void ReportAsShown(AdGroupContext placement) override {
        Report<CrossPromotionImpressionEvent>(placement);
        services->launcher->LogCrossPromotionImpression(Game(), Where(placement));
    }
    void ReportAsClicked(AdGroupContext placement) override { Report<CrossPromotionClickEvent>(placement); }
    void ReportAsCompletedWatching(AdGroupContext placement) override {
        Report<CrossPromotionCompletedEvent>(placement);
        session->IncrementNumberOfTimesShown();
    }
    void ReportAsClosed(AdGroupContext placement) override { Report<CrossPromotionClosedEvent>(placement); }
    void ReportAsFrozen(int videoFrame) override {
        services->analytics->LogEvent(ClientErrorEvent::Here("CrossPromotionRewardedVideoFreeze", GetVideoCreative().id,
                                                             std::to_string(videoFrame)));
    }

    void SendToStoreOrLaunchGame(AdGroupContext placement, Callback onComplete) override {
        services->launcher->SendToStoreOrLaunchGame(Game(), Where(placement), std::move(onComplete));
    }

private:
    std::vector<std::string> Urls() const {
        std::vector<std::string> urls;
        for (const auto* asset : {&data.image, &data.video}) {
            if (const auto& creative = asset->Chosen()) urls.push_back(creative->url);
        }
        return urls;
    }
    std::filesystem::path PathOf(const std::string& url) const {
        return services->GetLimitedUrlCacher(url).GetCachePath(url);
    }
    PromotedGame Game() const { return {data.packageName, data.attributionToken}; }
    AdvertisingInfo Where(AdGroupContext placement) const {
        return {placement.Text(), CampaignInfo{data.campaignId, data.requestId, data.creativeName}};
    }

    template <class Event>
    void Report(AdGroupContext placement) const {
        Event event;
        event.requestId = data.requestId;
        event.campaignId = data.campaignId;
        event.game = data.packageName.substr(data.packageName.rfind('.') + 1);
        event.type = NameOf(type);
        event.location = placement.Text();
        event.imageId = data.image.Chosen()->id;
        event.imageName = data.image.Chosen()->name;
        event.imageResolution = ToText(data.image.Chosen()->resolution);
        if (const auto& video = data.video.Chosen()) {
            event.videoId = video->id;
            event.videoName = video->name;
            event.videoResolution = ToText(video->resolution);
        }
        event.orientation = NameOf(Screen::Orientation());
        services->analytics->LogEvent(std::move(event));
    }

    AdType type;
    CrossPromotionAdMetaData data;
    DateTime requestTime;
    std::shared_ptr<IAdSession> session;
    std::shared_ptr<const PromotionServices> services;
};

}  // namespace

std::shared_ptr<ICrossPromotionAd> MakeCrossPromotionAd(AdType type, CrossPromotionAdMetaData data,
                                                        DateTime requestTime, std::shared_ptr<IAdSession> session,
                                                        std::shared_ptr<const PromotionServices> services) {
    return std::make_shared<CrossPromotionAd>(type, std::move(data), requestTime, std::move(session),
                                              std::move(services));
}

void OpenPromotedGame(std::shared_ptr<ICrossPromotionAd> ad, AdGroupContext placement) {
    ad->ReportAsClicked(placement);
    const Handle<UIView> spinner = DialogViewProvider().ShowSpinnerView(L::Get("Please wait"));
    ad->SendToStoreOrLaunchGame(placement, [spinner] { DialogViewProvider().CloseSpinnerView(spinner); });
}
