#include "ads/AdNetworkSystemBuilder.h"

#include "ads/network/NetworkAd.h"
#include "boot/BuilderOf.h"
#include "platform/L.h"
#include "ui/Dialogs.h"

namespace {

constexpr const char* displayName = "AdMob";
constexpr const char* forceCloseReason = "admob-user-dismissed";

// Keeps one advertisement ready, or at least on its way.
class NextAd final {
public:
    NextAd(std::shared_ptr<IAdNetwork> network, AdSources kind, std::string adUnit,
           std::shared_ptr<IAnalytics> analytics)
        : network(std::move(network)), kind(kind), adUnit(std::move(adUnit)), analytics(std::move(analytics)) {}

    void Request() {
        if (ad && !ad->IsConsumed()) return;
        ad = std::make_shared<NetworkAd>(network->Make(kind, adUnit), kind, analytics);
        ad->Load();
    }
    bool IsAvailable() const { return ad && ad->IsAvailable(); }
    bool IsLoading() const { return ad && ad->IsLoading(); }
    std::shared_ptr<NetworkAd> Take() { return std::exchange(ad, nullptr); }

private:
    std::shared_ptr<IAdNetwork> network;
    AdSources kind;
    std::string adUnit;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<NetworkAd> ad;
};

// All placements share its videos.
class NetworkRewardedVideoProvider final : public IRewardedVideoProvider {
public:
    explicit NetworkRewardedVideoProvider(NextAd next) : next(std::move(next)) {}

    bool AreVideosEnabled() const override { return true; }
    int Priority() const override { return 0; }
    std::string AdProviderDisplayName() const override { return displayName; }
    bool IsVideoAvailableForContext(AdGroupContext) const override { return next.IsAvailable(); }
    bool IsPreparingVideoForContext(AdGroupContext) const override { return next.IsLoading(); }
    void RequestVideo() override { next.Request(); }

    Routine ShowVideo(AdGroupContext, std::function<void()> videoStarted, std::function<void()> rewardEarned,
                      std::function<void(VideoCompletedParameters)> videoCompleted) override {
        const auto video = next.Take();
        if (!video || !video->IsAvailable()) co_return;
        const Subscription starting = video->opening.Subscribe(std::move(videoStarted)),
                           earning = video->rewarded.Subscribe(rewardEarned);
        const EnumeratorResult<bool> wasForceClosed;
        co_yield video->Show(wasForceClosed);
        if (video->HasFailed() && !video->GainedReward())
            co_yield DialogViewProvider()
                .ShowMessageBox(L::Get("Video aborted"), L::Get("The video was aborted, no reward will be given"),
                                L::Get("OK"), {})
                .WaitForClose();
        // When the network's video got stuck and the player had to close it himself, he gets the reward all the same.
        if (wasForceClosed && !video->GainedReward()) rewardEarned();
        videoCompleted({.didComplete = video->GainedReward() || wasForceClosed,
                        .forceCloseReason = wasForceClosed ? forceCloseReason : ""});
    }

private:
    NextAd next;
};

class NetworkInterstitialProvider final : public IInterstitialProvider {
public:
    explicit NetworkInterstitialProvider(NextAd next) : next(std::move(next)) {}

    int Priority() const override { return 0; }
    std::string AdProviderDisplayName() const override { return displayName; }
    bool IsInterstitialAvailable() const override { return next.IsAvailable(); }
    void RequestInterstitial() override { next.Request(); }

    Routine ShowInterstitial(std::function<void()> interstitialStarted,
                             std::function<void(InterstitialCompletedParameters)> interstitialCompleted) override {
        const auto interstitial = next.Take();
        if (!interstitial || !interstitial->IsAvailable()) co_return;
        const Subscription starting = interstitial->opening.Subscribe(std::move(interstitialStarted));
        const EnumeratorResult<bool> wasForceClosed;
        co_yield interstitial->Show(wasForceClosed);
        if (!interstitial->HasFailed()) interstitialCompleted({.didForceClose = wasForceClosed});
    }

private:
    NextAd next;
};

}  // namespace

AdNetworkSystem AdNetworkSystemBuilder::Build() {
    const auto& [network, videos, interstitials, analytics, configuration, constants, adUnits] = needed;
    if (!network->IsAvailable()) return {};
    videos->RegisterRewardedVideoProvider(std::make_shared<NetworkRewardedVideoProvider>(
        NextAd(network, AdSources::RewardedVideo, constants->GetConstantValue("AD_NETWORK_VIDEO_UNIT"), analytics)));
    interstitials->Register(std::make_shared<NetworkInterstitialProvider>(
        NextAd(network, AdSources::Interstitial, adUnits->GetAdUnitId(), analytics)));
    network->Start(configuration->GetConfig<AdMobConfig>()->areAdsMuted);
    return {};
}
template BuilderInfo BuilderOf<AdNetworkSystemBuilder>();
