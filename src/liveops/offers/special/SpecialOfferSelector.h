// Which offer comes next, when one may come at all, and how it begins and ends.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "inventory/BoostersForSaga.h"
#include "levels/IMainProgression.h"
#include "liveops/offers/special/SpecialOfferReports.h"

// Keeps offers that are there already from coming too soon after another one.
class SpecialOffersGlobalCoolDown {
public:
    SpecialOffersGlobalCoolDown(std::shared_ptr<IFeatureManager> features,
                                std::shared_ptr<SpecialOffersHandler> handler,
                                std::shared_ptr<IConfigurationManager> configuration)
        : features(std::move(features)), handler(std::move(handler)), config(std::move(configuration)) {}
    bool IsCoolingDown() const;
    void Reset() const;  // starts the pause anew

private:
    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<SpecialOffersHandler> handler;
    ConfigGetter<SpecialOffersConfig> config;
};

class OfferActivation {
public:
    OfferActivation(std::shared_ptr<IFeatureManager> features, std::shared_ptr<SpecialOffersHandler> handler,
                    std::shared_ptr<SpecialOfferReports> reports)
        : features(std::move(features)), handler(std::move(handler)), reports(std::move(reports)) {}
    void EnsureOfferIsActivated(const SpecialOffer& offer) const;
    void DeactivateExpiredOffers() const;
    // Ends an offer for good, and removes the mark that it was bought.
    void DeactivateOffer(const std::string& featureInstanceId, DeactivationReason reason) const;

private:
    std::shared_ptr<IFeatureManager> features;
    std::shared_ptr<SpecialOffersHandler> handler;
    std::shared_ptr<SpecialOfferReports> reports;
};

class SpecialOfferSelector {
public:
    SpecialOfferSelector(std::shared_ptr<AvailableSpecialOffers> offers,
                         std::shared_ptr<SpecialOffersGlobalCoolDown> coolDown,
                         std::shared_ptr<SpecialOfferReports> reports, std::shared_ptr<IMainLevels> levels,
                         std::shared_ptr<IBoostersForSaga> boosters,
                         std::shared_ptr<IConfigurationManager> configuration)
        : offers(std::move(offers)),
          coolDown(std::move(coolDown)),
          reports(std::move(reports)),
          levels(std::move(levels)),
          boosters(std::move(boosters)),
          config(std::move(configuration)) {}

    // Chooses an offer. One that was bought comes first, so that the player sees his rewards. Then come new offers, of
    // which free ones are last, and one that has begun unseen. If the pause between offers is over, the one follows
    // that wasn't shown for the longest time.
    std::optional<SpecialOffer> FindBought() const;  // whose rewards are still to be shown
    std::optional<SpecialOffer> GetOffer() const;

private:
    std::shared_ptr<AvailableSpecialOffers> offers;
    std::shared_ptr<SpecialOffersGlobalCoolDown> coolDown;
    std::shared_ptr<SpecialOfferReports> reports;
    std::shared_ptr<IMainLevels> levels;
    std::shared_ptr<IBoostersForSaga> boosters;
    ConfigGetter<SpecialOffersConfig> config;
};
