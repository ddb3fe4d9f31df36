#include "lobby/offers/LevelOffers.h"

#include "platform/L.h"
#include "ui/AnimatedButton.h"

void LevelOfferServices::SpendCoins(ShopItemIdentifier item, Handle<SceneObject> target,
                                    std::function<void(bool)> onComplete, std::function<bool()> isObsolete) const {
    if (userCare) userCare->StartCare(InventoryItem::Coin);
    shop->TrySpendCoins(
        item, target,
        [care = userCare, onComplete = std::move(onComplete)](bool isBought) {
            if (care) care->StopCare(InventoryItem::Coin);
            onComplete(isBought);
        },
        std::move(isObsolete));
}

void ReflectVideo(ButtonWithSpinner& button, const IRewardedVideoPresenter& videos, AdGroupContext placement) {
    const bool isCoolingDown = videos.IsInCooldown(placement),
               isRequested = !isCoolingDown && videos.IsRequestingVideo();
    button.SetLoadingTitle(isCoolingDown ? videos.GetTimeLeftString(placement) + " [NW]"
                           : isRequested ? L::Get("Loading...")
                                         : L::Get("No Video available"));
    button.SetDisabled(isCoolingDown || isRequested || !videos.CanShowRewardedVideo(placement));
    button.SetSpinning(isRequested);
}
