#include "ads/RewardedVideoButton.h"

#include "platform/L.h"
#include "ui/AnimatedButton.h"

void ReflectVideo(ButtonWithSpinner& button, const IRewardedVideoPresenter& videos, AdGroupContext placement) {
    const bool isCoolingDown = videos.IsInCooldown(placement),
               isRequested = !isCoolingDown && videos.IsRequestingVideo();
    button.SetLoadingTitle(isCoolingDown ? videos.GetTimeLeftString(placement) + " [NW]"
                           : isRequested ? L::Get("Loading...")
                                         : L::Get("No Video available"));
    button.SetDisabled(isCoolingDown || isRequested || !videos.CanShowRewardedVideo(placement));
    button.SetSpinning(isRequested);
}
