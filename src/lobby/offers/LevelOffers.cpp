#include "lobby/offers/LevelOffers.h"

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
