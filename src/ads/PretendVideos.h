#pragma once

#include "ads/IRewardedVideoPresenter.h"

// Where there are no advertisements, in tests and when a screen is looked at by itself: a video is always there, and
// ends at once.
struct PretendVideos : IRewardedVideoPresenter {
    bool IsPlacementEnabled(AdGroupContext) const override { return true; }
    bool MeetsRequirements(AdGroupContext) const override { return true; }
    bool CanShowRewardedVideo(AdGroupContext) const override { return true; }
    bool IsInCooldown(AdGroupContext) const override { return false; }
    std::string GetTimeLeftString(AdGroupContext) const override { return {}; }
    bool IsRequestingVideo() const override { return false; }
    void RequestVideo() override {}
    Routine ShowRewardedVideo(RewardedVideoParameters, std::function<void(bool)> onCompleted) override {
        onCompleted(true);
        return {};
    }
};
