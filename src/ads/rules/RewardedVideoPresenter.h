#pragma once

#include <vector>

#include "ads/IRewardedVideoProvider.h"
#include "ads/rules/RewardedVideoCoolDowns.h"
#include "analytics/Analytics.h"
#include "presentation/IAudioManager.h"

class RewardedVideoPresenter final : public IRewardedVideoPresenter,
                                     public IRewardedVideoRegistry,
                                     public std::enable_shared_from_this<RewardedVideoPresenter> {
public:
    RewardedVideoPresenter(std::shared_ptr<IMusicControlProvider> music,
                           std::shared_ptr<RewardedVideoCoolDowns> coolDowns, std::shared_ptr<IAnalytics> analytics)
        : music(std::move(music)), coolDowns(std::move(coolDowns)), analytics(std::move(analytics)) {}

    void RegisterRewardedVideoProvider(std::shared_ptr<IRewardedVideoProvider> provider) override;
    void RegisterRequirement(std::shared_ptr<IRewardedVideoRequirement> requirement) override {
        requirements.push_back(std::move(requirement));
    }

    bool IsPlacementEnabled(AdGroupContext placement) const override;
    bool MeetsRequirements(AdGroupContext placement) const override;
    bool CanShowRewardedVideo(AdGroupContext placement) const override;
    bool IsInCooldown(AdGroupContext placement) const override { return coolDowns->IsInCooldown(placement); }
    std::string GetTimeLeftString(AdGroupContext placement) const override {
        return coolDowns->GetTimeLeftString(placement);
    }
    bool IsRequestingVideo() const override;
    void RequestVideo() override;
    Routine ShowRewardedVideo(RewardedVideoParameters parameters, std::function<void(bool)> onCompleted) override;

private:
    std::shared_ptr<IRewardedVideoProvider> FindVideo(AdGroupContext placement) const;

    std::shared_ptr<IMusicControlProvider> music;
    std::shared_ptr<RewardedVideoCoolDowns> coolDowns;
    std::shared_ptr<IAnalytics> analytics;
    std::vector<std::shared_ptr<IRewardedVideoProvider>> providers;  // in the order in which they are asked
    std::vector<std::shared_ptr<IRewardedVideoRequirement>> requirements;
    bool isPlayingVideo = false;
};
