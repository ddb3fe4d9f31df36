#pragma once

#include <memory>

#include "ads/Placements.h"
#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/GameItems.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "liveops/offers/SpecialOffers.h"
#include "map/SideMapButtons.h"
#include "platform/Configuration.h"
#include "platform/MapNews.h"
#include "platform/MapPopupManager.h"
#include "shop/IShop.h"
#include "shop/InAppProduct.h"

struct SpecialOffersSystem {
    std::shared_ptr<SpecialOffers> specialOffers;
};
// Registers all of it: with the feature manager, the shop, the map and the placements.
struct SpecialOffersSystemBuilder final
    : SystemBuilder<SpecialOffersSystem, IFeatureManager, InAppPurchase::IProducts, ShopItemPurchasing::IShop,
                    ISupportedGameItemsRegistry, IConfigurationManager, IAnalytics, IMainLevels, IMapPopupManager,
                    ISideMapButtonControllerProviderRegistry, IPlacementRunnableRegistry, IInventoryManager, MapNews,
                    IBoostersForSaga> {
    SpecialOffersSystem Build();
};
