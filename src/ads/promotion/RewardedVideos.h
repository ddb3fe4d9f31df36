#pragma once

#include "ads/CrossPromotion.h"
#include "ads/IRewardedVideoProvider.h"
#include "ads/promotion/PromotionChannel.h"
#include "ui/UILabel.h"
#include "ui/UIQuads.h"
#include "ui/UIView.h"

class VideoPlayer;

// The film of another game of ours, and then its picture, from where the player gets to the game or back to his own:
// (advertisement, placement, picture).
class RewardedVideoView final : public UIView {
public:
    static void Describe(Description<RewardedVideoView>& type);

    // The film takes the place of the picture as soon as it is there. Its player goes with its end, or with the view.
    VideoPlayer& SetVideoPlaying();
    void ShowVideo();
    void SetTimeRemaining(float seconds);  // nothing is shown where it isn't known
    void SetVideoEnded();

private:
    void OnEndScreenDownloadClicked();

    Handle<UITextureQuad> endCard;
    Handle<SceneObject> endScreen, countDown, film;
    Handle<UILabel> countDownLabel;
};

class RewardedVideoProvider final : public IRewardedVideoProvider,
                                    public std::enable_shared_from_this<RewardedVideoProvider> {
public:
    RewardedVideoProvider(std::shared_ptr<ICrossPromotionAdRetriever> channel, std::shared_ptr<IAnalytics> analytics,
                          std::shared_ptr<ICrossPromotionAdAvailabilityProvider> availability)
        : channel(std::move(channel)), analytics(std::move(analytics)), availability(std::move(availability)) {}

    bool AreVideosEnabled() const override;
    int Priority() const override { return 1; }
    std::string AdProviderDisplayName() const override { return "CrossPromotion"; }
    bool IsVideoAvailableForContext(AdGroupContext) const override {
        return channel->GetPresentablePromotion() != nullptr;
    }
    bool IsPreparingVideoForContext(AdGroupContext) const override { return channel->IsRequesting(); }
    void RequestVideo() override { channel->UpdateCrossPromotionAd(); }
    Routine ShowVideo(AdGroupContext placement, std::function<void()> videoStarted, std::function<void()> rewardEarned,
                      std::function<void(VideoCompletedParameters)> videoCompleted) override;

private:
    struct Playback {
        bool wasWatched = false, didFreeze = false, hasFailed = false;
    };
    Routine Play(Handle<RewardedVideoView> view, std::shared_ptr<ICrossPromotionAd> ad, Callback onStarted,
                 EnumeratorResult<Playback> result);

    std::shared_ptr<ICrossPromotionAdRetriever> channel;
    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<ICrossPromotionAdAvailabilityProvider> availability;
};
