// For developers who try what brings advertisements.
#pragma once

#include "ads/IInterstitialPresenter.h"
#include "ads/IRewardedVideoPresenter.h"
#include "ui/UIView.h"

// These ask for an advertisement where none is ready, and show it as soon as it has come. After ten seconds they give
// up, and then nobody is told of the video.
Routine FetchAndShowInterstitial();
Routine FetchAndShowRewardedVideo(std::shared_ptr<IRewardedVideoPresenter> videos, RewardedVideoParameters parameters,
                                  std::function<void(bool)> onCompleted, float seconds = 10);

// A video that gives nothing. A message tells how it has ended.
Routine FetchAndShowTestVideo();

// Nothing in the game shows it: ./play --show UI/AdTesterView
class AdTesterView final : public UIView {
public:
    static void Describe(Description<AdTesterView>& type);

private:
    void FetchInterstitialAndShowClicked();
    void RequestAndShowRewardedVideoClicked();
};
