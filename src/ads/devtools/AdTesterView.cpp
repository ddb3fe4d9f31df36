#include "ads/devtools/AdTesterView.h"

#include "boot/ManagerRepository.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/Dialogs.h"

Routine FetchAndShowInterstitial() {
    const auto interstitials = ManagerRepository::Get<IInterstitialPresenter>();
    if (!interstitials->IsInterstitialAvailable()) interstitials->RequestInterstitial();
    co_yield FiberHelper::RunWhile(FiberHelper::WaitForRealtime(10),
                                   [interstitials] { return !interstitials->IsInterstitialAvailable(); });
    co_yield interstitials->ShowInterstitial();
}

Routine FetchAndShowRewardedVideo(std::shared_ptr<IRewardedVideoPresenter> videos, RewardedVideoParameters parameters,
                                  std::function<void(bool)> onCompleted, float seconds) {
    const auto isThere = [videos, placement = parameters.placement] { return videos->CanShowRewardedVideo(placement); };
    if (!isThere()) videos->RequestVideo();
    co_yield FiberHelper::RunWhile(FiberHelper::WaitForRealtime(seconds), [isThere] { return !isThere(); });
    if (isThere()) co_yield videos->ShowRewardedVideo(parameters, onCompleted);
}

Routine FetchAndShowTestVideo() {
    return FetchAndShowRewardedVideo(
        ManagerRepository::Get<IRewardedVideoPresenter>(), {"Debug", {}, 0}, [](bool isCompleted) {
            UIViewManager::Instance().ShowView<MessageBoxView>(
                "Video completed", fmt::format("Completed: {}", isCompleted ? "True" : "False"), "OK");
        });
}

void AdTesterView::Describe(Description<AdTesterView>& type) {
    type.Extends<UIView>()
        .Message("ButtonCloseClicked", &UIView::CloseWith<0>)
        .Message("FetchInterstitialAndShowClicked", &AdTesterView::FetchInterstitialAndShowClicked)
        .Message("RequestAndShowRewardedVideoClicked", &AdTesterView::RequestAndShowRewardedVideoClicked);
}

void AdTesterView::FetchInterstitialAndShowClicked() { FiberCtrl::Pool().Run(FetchAndShowInterstitial()); }
void AdTesterView::RequestAndShowRewardedVideoClicked() { FiberCtrl::Pool().Run(FetchAndShowTestVideo()); }
