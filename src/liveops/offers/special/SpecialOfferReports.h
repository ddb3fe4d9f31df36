// What analytics hears of offers.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "liveops/offers/special/SpecialOffer.h"

enum class FlowStartedReason : int {
    Automatic = 0,
    UserClick = 1,
    AutomaticStartSessionPopup = 2,
    AutomaticPlacement = 3,
    AutomaticNewOfferPopup = 4
};
enum class DeactivationReason : int { Expiration = 0, RewardGiven = 1, Debug = 2 };

class SpecialOfferReports {
public:
    SpecialOfferReports(std::shared_ptr<IAnalytics> analytics, std::shared_ptr<IFeatureManager> features,
                        std::shared_ptr<SpecialOffersHandler> handler)
        : analytics(std::move(analytics)), features(std::move(features)), handler(std::move(handler)) {}

    // Reports that no offer is available, but only if the offers or the reason have changed since the last report.
    void LogSpecialOfferSelectorNoOfferAvailable(const std::vector<SpecialOffer>& allOffers, const std::string& reason);
    void LogSpecialOfferFlowStarted(const SpecialOffer& offer, FlowStartedReason reason);
    void LogSpecialOfferActivated(const SpecialOffer& offer);
    void LogSpecialOfferDeactivated(const std::string& featureInstanceId, DeactivationReason reason);
    void LogSpecialOfferBuyStarted(const SpecialOffer& offer);
    void LogSpecialOfferBuyAborted(const SpecialOffer& offer);
    void LogSpecialOfferBuyPurchased(const SpecialOffer& offer, bool wasDeferred);

private:
    DateTime GlobalCooldown() const;
    template <class Event>
    Event About(const SpecialOffer& offer) const;

    std::shared_ptr<IAnalytics> analytics;
    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<SpecialOffersHandler> handler;
};
