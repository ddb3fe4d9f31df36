#include "map/offers/LevelOffers.h"

void LevelOfferServices::SpendCoins(ShopItemIdentifier item, Handle<SceneObject> target,
                                    std::function<void(bool)> onComplete, std::function<bool()> isObsolete) const {
    if (careForCoins) careForCoins(true);
    shop->TrySpendCoins(
        item, target,
        [care = careForCoins, onComplete = std::move(onComplete)](bool isBought) {
            if (care) care(false);
            onComplete(isBought);
        },
        std::move(isObsolete));
}
