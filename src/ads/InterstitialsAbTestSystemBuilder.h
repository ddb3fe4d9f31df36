#pragma once

#include <memory>

#include "ads/InterstitialAdUnits.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/AbTests.h"

struct InterstitialsAbTestSystem {
    std::shared_ptr<IAdUnitIDsProvider> adUnits;
    std::shared_ptr<IInterstitialAvailabilityProvider> availability;
};
struct InterstitialsAbTestSystemBuilder final
    : SystemBuilder<InterstitialsAbTestSystem, IAbTestModel, IConstantsProvider> {
    InterstitialsAbTestSystem Build();
};
