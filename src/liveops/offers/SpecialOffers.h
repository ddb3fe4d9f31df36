// Bundles that the backend offers for some hours: for money, for coins, or for nothing. They come up on the map, have a
// button beside it from then on, and are live events of the type "special-offer".
#pragma once

#include "boot/RuntimeConsole.h"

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
