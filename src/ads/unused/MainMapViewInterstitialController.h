#pragma once

#include "ads/IInterstitialPresenter.h"
#include "ads/InterstitialAdUnits.h"

// Shows interstitials to players whom no test of different games spares them. The map asks the presenter itself.
class MainMapViewInterstitialController final {
public:
    MainMapViewInterstitialController(std::shared_ptr<IInterstitialPresenter> interstitials,
                                      std::shared_ptr<IInterstitialAvailabilityProvider> availability)
        : interstitials(std::move(interstitials)), availability(std::move(availability)) {}

    bool CanShowInterstitial() const { return availability->AreInterstitialsEnabled(); }
    Routine ShowInterstitial() { return interstitials->ShowInterstitial(); }

private:
    std::shared_ptr<IInterstitialPresenter> interstitials;
    std::shared_ptr<IInterstitialAvailabilityProvider> availability;
};
