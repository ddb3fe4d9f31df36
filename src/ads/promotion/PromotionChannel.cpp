#include "ads/promotion/PromotionChannel.h"

#include "ads/promotion/DownloadedPicture.h"
#include "ads/promotion/PromotionEvents.h"
#include "analytics/ClientErrorEvent.h"
#include "boot/RequestSwitch.h"
#include "platform/L.h"
#include "ui/Dialogs.h"

namespace {

double SecondsSince(DateTime& time, DateTime now) {
    PutRight(time, now);
    return (now - time).TotalSeconds();
}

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

// ---- How many were watched

class AdSession final : public IAdSession {
public:
    AdSession(AdType type, const PromotionServices& services) : type(type), generalData(services.generalData) {
        begun = services.sessions->newSessionStarted.Subscribe([this] { timesShown = 0; });
    }
    void IncrementNumberOfTimesShown() override { ++timesShown; }
    bool CanShowInThisSession() const override {
        const auto& limits = generalData->GetClientConfiguration();
        return timesShown <
               (type == AdType::Interstitial ? limits.maxInterstitialAdsPerSession : limits.maxRewardedAdsPerSession);
    }

private:
    AdType type;
    std::shared_ptr<IGeneralDataRetriever> generalData;
    int timesShown = 0;
    Subscription begun;
};

// ---- An advertisement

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
        return SecondsSince(requestTime, services->clock->UtcNow()) >
               services->generalData->GetClientConfiguration().maxAdAge;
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

// ---- The one that is ready

struct RequestState {
    DateTime timestamp;
    static void Describe(auto& type) { type.Json("Timestamp", &RequestState::timestamp); }
};
struct CrossPromotionAdRetrieverData {
    std::optional<CrossPromotionAdMetaData> adMetaData;
    DateTime requestTimestamp;
    static void Describe(auto& type) {
        type.Json("AdMetaData", &CrossPromotionAdRetrieverData::adMetaData)
            .Json("RequestTimestamp", &CrossPromotionAdRetrieverData::requestTimestamp);
    }
};

class CrossPromotionAdRetriever final : public ICrossPromotionAdRetriever,
                                        public ICrossPromotionAdUpdater,
                                        public std::enable_shared_from_this<CrossPromotionAdRetriever> {
public:
    CrossPromotionAdRetriever(AdType type, const std::string& storageName,
                              std::shared_ptr<const PromotionServices> given)
        : type(type),
          services(std::move(given)),
          session(std::make_shared<AdSession>(type, *services)),
          stored("CrossPromotion", storageName + "MetaDataStorage"),
          lastSuccess("CrossPromotion", storageName + "RequestStateDataStorage") {
        Hold();
    }

    std::shared_ptr<ICrossPromotionAd> GetPromotion() const override { return ad; }
    std::shared_ptr<ICrossPromotionAd> GetPresentablePromotion() const override {
        return ad && ad->IsCached() && !ad->HasExpired() && ad->CanShowInThisSession() ? ad : nullptr;
    }
    bool IsRequesting() const override { return !fiber->IsTerminated() && !RequestSwitch::AreRequestsBlocked(); }
    void RequestNewPromotion() override {
        if (!fiber->IsTerminated()) return;
        if (ad && ad->IsCached()) ad->EnsureIsCached();  // it may be on the screen: the next one pushes out another
        ad = nullptr;
        fiber->Start(Request());
    }

    // A server that had nothing to give is left alone for as long as an advertisement lasts. One that didn't answer is
    // asked again at once.
    void UpdateCrossPromotionAd() override {
        const bool isTooEarly = SecondsSince(lastSuccess->timestamp, services->clock->UtcNow()) <
                                services->generalData->GetClientConfiguration().maxAdAge;
        if (ad ? ad->HasExpired() : !isTooEarly)
            RequestNewPromotion();
        else if (ad)
            ad->EnsureIsCached();
    }

private:
    Routine Request() {
        const EnumeratorResult<AdServerResponse> response;
        co_yield services->server->CrossPromotionAd(type, services->generalData->GetAllInstalledGames(),
                                                    services->userProgress->GetUserProgress(), response);
        const DateTime now = services->clock->UtcNow();
        lastSuccess.Set(response.value.isSuccessful ? RequestState{now} : RequestState());
        auto received = services->server->Read<CrossPromotionAdMetaData>(response);
        if (!received || (type == AdType::Rewarded && !received->video.Chosen())) co_return;
        stored.Set({std::move(received), now});
        Hold();
    }
    void Hold() {
        if (!stored->adMetaData) return;
        ad = std::make_shared<CrossPromotionAd>(type, *stored->adMetaData, stored->requestTimestamp, session, services);
        ad->EnsureIsCached();
    }

    AdType type;
    std::shared_ptr<const PromotionServices> services;
    std::shared_ptr<IAdSession> session;
    Stored<CrossPromotionAdRetrieverData> stored;
    Stored<RequestState> lastSuccess;
    std::shared_ptr<ICrossPromotionAd> ad;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

}  // namespace

void OpenPromotedGame(std::shared_ptr<ICrossPromotionAd> ad, AdGroupContext placement) {
    ad->ReportAsClicked(placement);
    const Handle<UIView> spinner = DialogViewProvider().ShowSpinnerView(L::Get("Please wait"));
    ad->SendToStoreOrLaunchGame(placement, [spinner] { DialogViewProvider().CloseSpinnerView(spinner); });
}

Routine TakePromotion(PromotionChannel channel, EnumeratorResult<TakenPromotion> taken) {
    taken.value.ad = channel.retriever->GetPresentablePromotion();
    if (!taken.value.ad) {
        channel.updater->UpdateCrossPromotionAd();
        co_return;
    }
    channel.retriever->RequestNewPromotion();
    const EnumeratorResult<std::shared_ptr<Texture>> picture;
    co_yield taken.value.ad->GetImage(picture);
    taken.value.picture = picture.value;
    if (!picture.value) taken.value.ad->DeleteFiles();
}

PromotionChannel MakePromotionChannel(AdType type, std::shared_ptr<const PromotionServices> services) {
    const auto retriever = std::make_shared<CrossPromotionAdRetriever>(
        type, type == AdType::Interstitial ? "Interstitial" : "RewardedVideo", std::move(services));
    return {retriever, retriever};
}
