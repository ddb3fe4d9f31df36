#pragma once

#include "ads/IInterstitialPresenter.h"
#include "ads/InterstitialAdUnits.h"

// For a map that asks the test of different games whether it shows interstitials. Ours asks the presenter itself.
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
