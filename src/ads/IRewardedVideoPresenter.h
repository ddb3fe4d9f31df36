#pragma once

#include <functional>
#include <string>

#include "base/Name.h"
#include "runtime/Routine.h"

using AdGroupContext = Name;  // where a video is offered: "OutOfMoves", "LevelObjective"

struct RewardedVideoParameters {
    AdGroupContext placement;
    std::string rewardType;
    int rewardAmount = 0;
};

// Shows videos that are watched for a reward. Whoever offers one gives the reward.
class IRewardedVideoPresenter {
public:
    virtual ~IRewardedVideoPresenter() = default;
    virtual bool IsPlacementEnabled(AdGroupContext placement) const = 0;
    virtual bool MeetsRequirements(AdGroupContext placement) const = 0;     // the player may get the offer at all
    virtual bool CanShowRewardedVideo(AdGroupContext placement) const = 0;  // one is there, now
    virtual bool IsInCooldown(AdGroupContext placement) const = 0;
    virtual std::string GetTimeLeftString(AdGroupContext placement) const = 0;  // of the cooldown
    virtual bool IsRequestingVideo() const = 0;
    virtual void RequestVideo() = 0;
    // Tells once whether it was watched to its end, also when there is none, or when it is closed in the middle. It may
    // cover the screen for some more time, until the routine ends.
    virtual Routine ShowRewardedVideo(RewardedVideoParameters parameters, std::function<void(bool)> onCompleted) = 0;
};

// Where nobody brings any.
class NoRewardedVideos final : public IRewardedVideoPresenter {
public:
    bool IsPlacementEnabled(AdGroupContext) const override { return false; }
    bool MeetsRequirements(AdGroupContext) const override { return true; }
    bool CanShowRewardedVideo(AdGroupContext) const override { return false; }
    bool IsInCooldown(AdGroupContext) const override { return false; }
    std::string GetTimeLeftString(AdGroupContext) const override { return {}; }
    bool IsRequestingVideo() const override { return false; }
    void RequestVideo() override {}
    Routine ShowRewardedVideo(RewardedVideoParameters, std::function<void(bool)> onCompleted) override {
        onCompleted(false);
        return {};
    }
};
