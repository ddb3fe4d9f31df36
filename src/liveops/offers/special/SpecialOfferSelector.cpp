#include "liveops/offers/special/SpecialOfferSelector.h"

#include <algorithm>

#include "runtime/DateHelper.h"

// ---- The pause between two

bool SpecialOffersGlobalCoolDown::IsCoolingDown() const {
    auto& lastShown = handler->GetFeatureTypeCustomData()->GlobalCooldownTimestamp;
    if (PutRight(lastShown, features->ServerTime())) features->Save();
    return features->ServerTime() <= lastShown + config.Get()->GlobalCooldown;
}
void SpecialOffersGlobalCoolDown::Reset() const {
    handler->GetFeatureTypeCustomData()->GlobalCooldownTimestamp = features->ServerTime();
}

// ---- Beginning and end

void OfferActivation::EnsureOfferIsActivated(const SpecialOffer& offer) const {
    if (offer.IsActivated()) return;
    offer.Activate();
    reports->LogSpecialOfferActivated(offer);
}

void OfferActivation::DeactivateExpiredOffers() const {
    for (const FeatureInstance& instance : features->GetActivatedFeaturesUnfiltered(*handler))
        if (features->ShouldDeactivateFeature(*handler, instance))
            DeactivateOffer(instance->Id(), DeactivationReason::Expiration);
}

void OfferActivation::DeactivateOffer(const std::string& featureInstanceId, DeactivationReason reason) const {
    std::erase(handler->GetFeatureTypeCustomData()->PendingPurchases, featureInstanceId);
    for (const FeatureInstance& instance : features->GetActivatedFeaturesUnfiltered(*handler)) {
        if (instance->Id() != featureInstanceId) continue;
        reports->LogSpecialOfferDeactivated(featureInstanceId, reason);
        features->DeactivateFeature(*handler, instance);
        break;
    }
    features->Save();
}

// ---- The choice

std::optional<SpecialOffer> SpecialOfferSelector::FindBought() const {
    const std::vector<SpecialOffer> valid = offers->GetValidOffers();
    const auto bought = std::ranges::find_if(valid, &SpecialOffer::PendingPurchaseExists);
    return bought == valid.end() ? std::nullopt : std::optional(*bought);
}

std::optional<SpecialOffer> SpecialOfferSelector::GetOffer() const {
    if (const auto bought = FindBought()) return bought;
    if (levels->GetFarthestUnlockedLevelIndex() + 1 < config.Get()->MinimumLevel) return std::nullopt;

    std::optional<SpecialOffer> free, longestNotShown;
    for (const SpecialOffer& offer : offers->GetValidOffers()) {
        if (boosters->HasBoosterTooSoon(offer.GetReward())) continue;
        if (offer.IsActivated()) {
            const bool isOlder =
                !longestNotShown || offer.GetLastShowingTimeStamp() < longestNotShown->GetLastShowingTimeStamp();
            if (isOlder && offer.HasTimeLeft()) longestNotShown = offer;
        } else if (offer.CanActivate()) {
            if (!offer.IsFree()) return offer;
            if (!free) free = offer;
        }
    }
    if (free) return free;
    const bool isCoolingDown = coolDown->IsCoolingDown();
    // One that has begun unseen is still new.
    if (longestNotShown && (!isCoolingDown || longestNotShown->GetLastShowingTimeStamp() == 0)) return longestNotShown;
    reports->LogSpecialOfferSelectorNoOfferAvailable(
        offers->GetAllOffers(), std::string(isCoolingDown ? "coolDown" : "no cooldown") + ",no activatableOffer," +
                                    (longestNotShown ? "activatedOffer" : "no activatedOffer"));
    return std::nullopt;
}
