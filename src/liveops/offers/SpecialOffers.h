// Bundles that the backend offers for some hours: for money, for coins, or for nothing. They come up on the map, have a
// button beside it from then on, and are live events of the type "special-offer".
#pragma once

#include "ads/Placements.h"
#include "analytics/Analytics.h"
#include "boot/RuntimeConsole.h"
#include "levels/IMainProgression.h"
#include "liveops/features/IFeatureManager.h"
#include "map/SideMapButtons.h"
#include "platform/MapPopups.h"
#include "shop/IShop.h"

class AvailableSpecialOffers;
class OfferActivation;
class SpecialOfferPopupController;

struct SpecialOffers {
    std::shared_ptr<AvailableSpecialOffers> availableOffers;
    std::shared_ptr<OfferActivation> activation;
    std::shared_ptr<SpecialOfferPopupController> popupController;

    // Ends all that are offered now.
    static ConsoleCommand DeactivateAllOffers();
};
struct SpecialOffersSystem {
    std::shared_ptr<SpecialOffers> specialOffers;
};
// Registers all of it: with the feature manager, the shop, the map and the placements.
class SpecialOffersSystemBuilder final
    : public SystemBuilder<SpecialOffersSystem, IFeatureManager, InAppPurchase::IProducts, ShopItemPurchasing::IShop,
                           ISupportedGameItemsRegistry, IConfigurationManager, IAnalytics, IMainLevels,
                           IMapPopupManager, ISideMapButtonControllerProviderRegistry, IPlacementRunnableRegistry> {
public:
    using SystemBuilder::SystemBuilder;
    SpecialOffersSystem Build() override;
};
