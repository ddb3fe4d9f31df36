#include "ads/rules/RewardedVideoPresenter.h"

#include "ads/rules/AddProvider.h"
#include "analytics/BasicEvent.h"
#include "base/Log.h"

namespace {

struct RewardedVideoBasicEvent : BasicEvent {
    std::string location, rewardType;
    int rewardAmount = 0;
    std::string adProvider;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>();
        type.Parameter("Location", &RewardedVideoBasicEvent::location)
            .Parameter("RewardType", &RewardedVideoBasicEvent::rewardType)
            .Parameter("RewardAmount", &RewardedVideoBasicEvent::rewardAmount)
            .Parameter("AdProvider", &RewardedVideoBasicEvent::adProvider);
    }

    RewardedVideoBasicEvent() = default;
    RewardedVideoBasicEvent(const RewardedVideoParameters& data, const IRewardedVideoProvider& provider)
        : location(data.placement.Text()),
          rewardType(data.rewardType),
          rewardAmount(data.rewardAmount),
          adProvider(provider.AdProviderDisplayName()) {}
};
struct RewardedVideoImpressionEvent : RewardedVideoBasicEvent {
    using RewardedVideoBasicEvent::RewardedVideoBasicEvent;
    static void Describe(auto& type) {
        type.template Extends<RewardedVideoBasicEvent>().With(AnalyticsEvent{"rewardedVideoImpression"});
    }
};
struct RewardedVideoCompletedEvent : RewardedVideoBasicEvent {
    std::string forceClose;
    using RewardedVideoBasicEvent::RewardedVideoBasicEvent;
    static void Describe(auto& type) {
        type.template Extends<RewardedVideoBasicEvent>().With(AnalyticsEvent{"rewardedVideoCompleted"});
        type.Parameter("ForceClose", &RewardedVideoCompletedEvent::forceClose);
    }
};

}  // namespace

void RewardedVideoPresenter::RegisterRewardedVideoProvider(std::shared_ptr<IRewardedVideoProvider> provider) {
    AddProvider(providers, std::move(provider));
}

// ---- What can be offered

// Where nobody brings videos, nothing tells players that they might come.
bool RewardedVideoPresenter::IsPlacementEnabled(AdGroupContext placement) const {
    return std::ranges::any_of(providers, [](const auto& provider) { return provider->AreVideosEnabled(); }) &&
           coolDowns->IsPlacementEnabled(placement);
}

bool RewardedVideoPresenter::MeetsRequirements(AdGroupContext placement) const {
    return std::ranges::all_of(
        requirements, [placement](const auto& requirement) { return requirement->MeetsRequirement(placement); });
}

std::shared_ptr<IRewardedVideoProvider> RewardedVideoPresenter::FindVideo(AdGroupContext placement) const {
    const auto found = std::ranges::find_if(providers, [placement](const auto& provider) {
        return provider->AreVideosEnabled() && provider->IsVideoAvailableForContext(placement);
    });
    return found == providers.end() ? nullptr : *found;
}

bool RewardedVideoPresenter::CanShowRewardedVideo(AdGroupContext placement) const {
    return MeetsRequirements(placement) && !IsInCooldown(placement) && FindVideo(placement);
}

bool RewardedVideoPresenter::IsRequestingVideo() const {
    const AdGroupContext anywhere = "Default";
    return !FindVideo(anywhere) && std::ranges::any_of(providers, [anywhere](const auto& provider) {
        return provider->AreVideosEnabled() && provider->IsPreparingVideoForContext(anywhere);
    });
}

void RewardedVideoPresenter::RequestVideo() {
    for (const auto& provider : providers) {
        if (provider->AreVideosEnabled()) provider->RequestVideo();
    }
}

// ---- The video

Routine RewardedVideoPresenter::ShowRewardedVideo(RewardedVideoParameters parameters,
                                                  std::function<void(bool)> onCompleted) {
    const auto provider = isPlayingVideo ? nullptr : FindVideo(parameters.placement);
    if (!provider) {
        Log::Warning("nobody has a video for {}", parameters.placement.Text());
        onCompleted(false);
        co_return;
    }
    // The caller hears of the result once, also when the provider ends without reporting any.
    const auto wasEarned = std::make_shared<bool>(false);
    co_yield OnExit{[self = shared_from_this(), wasEarned, onCompleted] {
        self->isPlayingVideo = false;
        self->music->ResumeMusic();
        if (!*wasEarned) onCompleted(false);
    }};
    isPlayingVideo = true;
    music->PauseMusic();
    co_yield provider->ShowVideo(
        parameters.placement,
        [analytics = analytics, parameters, provider] {
            analytics->LogEvent(RewardedVideoImpressionEvent(parameters, *provider));
        },
        // The game may be closed while the film's last picture is seen: what was earned is given before.
        [self = shared_from_this(), parameters, wasEarned, onCompleted] {
            if (std::exchange(*wasEarned, true)) return;
            onCompleted(true);
            self->coolDowns->VideoWasCompleted(parameters.placement);
        },
        [analytics = analytics, parameters, provider](const VideoCompletedParameters& video) {
            if (!video.didComplete) return;
            RewardedVideoCompletedEvent event(parameters, *provider);
            event.forceClose = video.forceCloseReason;
            analytics->LogEvent(std::move(event));
        });
}
