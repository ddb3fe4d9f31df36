// What is offered to players who have run out of something in a level: balls, luck, or a full cat.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "ads/IRewardedVideoPresenter.h"
#include "cloud/sync/PresentPlayer.h"
#include "inventory/UserCareManager.h"
#include "levelplay/flow/QuitConsequences.h"
#include "levelplay/screen/GameView.h"
#include "shop/IShopManager.h"

class IConfigurationManager;
class IInventoryManager;

struct LevelOfferServices {
    std::shared_ptr<IShopManager> shop;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IQuitConsequencesController> consequences = std::make_shared<QuitConsequencesController>();
    std::shared_ptr<IRewardedVideoPresenter> videos = std::make_shared<NoRewardedVideos>();
    std::shared_ptr<UserCareManager> userCare;  // may be null
    std::shared_ptr<PresentPlayer> player;      // tells to whom a gift for a video belongs; may be null

    // Spends coins like IShopManager. Since purchases in a level are lost with it, the coins are returned after a
    // crash.
    void SpendCoins(ShopItemIdentifier item, Handle<SceneObject> target, std::function<void(bool)> onComplete,
                    std::function<bool()> isObsolete) const;
};
