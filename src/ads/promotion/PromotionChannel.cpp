#include "ads/promotion/PromotionChannel.h"

#include "boot/RequestSwitch.h"

namespace {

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

    // When the server had no advertisement to give, it is asked again only after the time for which one would have
    // lasted. When it didn't answer, it is asked again at once.
    void UpdateCrossPromotionAd() override {
        const DateTime now = services->clock->UtcNow();
        if (PutRight(lastSuccess->timestamp, now)) lastSuccess.Save();
        const bool isTooEarly =
            (now - lastSuccess->timestamp).TotalSeconds() < services->generalData->GetClientConfiguration().maxAdAge;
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
        if (PutRight(stored->requestTimestamp, services->clock->UtcNow())) stored.Save();
        ad = MakeCrossPromotionAd(type, *stored->adMetaData, stored->requestTimestamp, session, services);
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

Routine TakePromotion(std::shared_ptr<ICrossPromotionAdRetriever> channel, EnumeratorResult<TakenPromotion> taken) {
    taken.value.ad = channel->GetPresentablePromotion();
    if (!taken.value.ad) {
        channel->UpdateCrossPromotionAd();
        co_return;
    }
    channel->RequestNewPromotion();
    const EnumeratorResult<std::shared_ptr<Texture>> picture;
    co_yield taken.value.ad->GetImage(picture);
    taken.value.picture = picture.value;
    if (!picture.value) taken.value.ad->DeleteFiles();
}

std::shared_ptr<ICrossPromotionAdRetriever> MakePromotionChannel(AdType type,
                                                                 std::shared_ptr<const PromotionServices> services) {
    return std::make_shared<CrossPromotionAdRetriever>(
        type, type == AdType::Interstitial ? "Interstitial" : "RewardedVideo", std::move(services));
}
