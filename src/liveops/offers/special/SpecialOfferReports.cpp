#include "liveops/offers/special/SpecialOfferReports.h"

#include <fmt/ranges.h>

#include "analytics/BasicEvent.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct SpecialOfferBasicEvent : BasicEvent {
    std::string featureInstanceId, specialOfferType{SpecialOffersHandler::type}, analyticsId;
    DateTime globalCooldownTimestamp;
    std::string location;
    static void Describe(auto& type) {
        using Event = SpecialOfferBasicEvent;
        type.template Extends<BasicEvent>()
            .Parameter("FeatureInstanceId", &Event::featureInstanceId)
            .Parameter("SpecialOfferType", &Event::specialOfferType);
        type.Parameter("AnalyticsId", &Event::analyticsId)
            .Parameter("GlobalCooldownTimestamp", &Event::globalCooldownTimestamp)
            .Parameter("Location", &Event::location);
    }
};
struct SpecialOfferActivatedEvent : SpecialOfferBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<SpecialOfferBasicEvent>().With(AnalyticsEvent{"specialOfferActivated"});
    }
};
struct SpecialOfferDeactivatedEvent : SpecialOfferBasicEvent {
    std::string deactivationReason;
    static void Describe(auto& type) {
        type.template Extends<SpecialOfferBasicEvent>().With(AnalyticsEvent{"specialOfferDeactivated"});
        type.Parameter("DeactivationReason", &SpecialOfferDeactivatedEvent::deactivationReason);
    }
};
struct SpecialOfferFlowStartedEvent : SpecialOfferBasicEvent {
    std::string flowStartedReason;
    static void Describe(auto& type) {
        type.template Extends<SpecialOfferBasicEvent>().With(AnalyticsEvent{"specialOfferFlowStarted"});
        type.Parameter("FlowStartedReason", &SpecialOfferFlowStartedEvent::flowStartedReason);
    }
};

struct SpecialOfferPurchaseBasicEvent : SpecialOfferBasicEvent {
    int offerIndex = 0;  // always 0
    std::string purchaseType, iapIdentifier;
    int coinPrice = 0;
    std::string rewards;
    static void Describe(auto& type) {
        using Event = SpecialOfferPurchaseBasicEvent;
        type.template Extends<SpecialOfferBasicEvent>()
            .Parameter("OfferIndex", &Event::offerIndex)
            .Parameter("PurchaseType", &Event::purchaseType);
        type.Parameter("IAPIdentifier", &Event::iapIdentifier)
            .Parameter("CoinPrice", &Event::coinPrice)
            .Parameter("Rewards", &Event::rewards);
    }
};
struct SpecialOfferBuyStartedEvent : SpecialOfferPurchaseBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<SpecialOfferPurchaseBasicEvent>().With(AnalyticsEvent{"specialOfferBuyStarted"});
    }
};
struct SpecialOfferBuyAbortedEvent : SpecialOfferPurchaseBasicEvent {
    static void Describe(auto& type) {
        type.template Extends<SpecialOfferPurchaseBasicEvent>().With(AnalyticsEvent{"specialOfferBuyAborted"});
    }
};
struct SpecialOfferBuyPurchasedEvent : SpecialOfferPurchaseBasicEvent {
    bool deferredPurchase = false;
    static void Describe(auto& type) {
        type.template Extends<SpecialOfferPurchaseBasicEvent>().With(AnalyticsEvent{"specialOfferBuyPurchased"});
        type.Parameter("DeferredPurchase", &SpecialOfferBuyPurchasedEvent::deferredPurchase);
    }
};

// The lists have no value when there are no offers.
struct SpecialOfferSelectorNoOfferAvailableEvent {
    std::string noOfferAvailableReason;
    DateTime serverTime;
    std::optional<std::string> allOffersNames, allOffersActivationState, allOffersLastShowingTimeStamp,
        allOffersValidationInfo, allOffersFeatureInstanceId;
    DateTime globalCooldownTimestamp;
    static void Describe(auto& type) {
        using Event = SpecialOfferSelectorNoOfferAvailableEvent;
        type.With(AnalyticsEvent{"specialOfferSelectorNoOfferAvailable"})
            .Parameter("NoOfferAvailableReason", &Event::noOfferAvailableReason)
            .Parameter("ServerTime", &Event::serverTime);
        type.Parameter("AllOffersNames", &Event::allOffersNames)
            .Parameter("AllOffersActivationState", &Event::allOffersActivationState);
        type.Parameter("AllOffersLastShowingTimeStamp", &Event::allOffersLastShowingTimeStamp)
            .Parameter("AllOffersValidationInfo", &Event::allOffersValidationInfo);
        type.Parameter("AllOffersFeatureInstanceId", &Event::allOffersFeatureInstanceId)
            .Parameter("GlobalCooldownTimestamp", &Event::globalCooldownTimestamp);
    }
};

constexpr const char* offerTypes[]{"IAP", "Coins", "Free"};
constexpr const char* startReasons[]{"Automatic", "UserClick", "AutomaticStartSessionPopup", "AutomaticPlacement",
                                     "AutomaticNewOfferPopup"};
constexpr const char* endReasons[]{"Expiration", "RewardGiven", "Debug"};

std::optional<std::string> Join(const std::vector<SpecialOffer>& offers, auto text) {
    if (offers.empty()) return std::nullopt;
    std::vector<std::string> texts;
    for (const SpecialOffer& offer : offers) texts.push_back(text(offer));
    return fmt::format("{}", fmt::join(texts, ","));
}

}  // namespace

DateTime SpecialOfferReports::GlobalCooldown() const {
    return DateTime::FromUnixSeconds(handler->GetFeatureTypeCustomData()->GlobalCooldownTimestamp);
}

template <class Event>
Event SpecialOfferReports::About(const SpecialOffer& offer) const {
    Event event;
    event.featureInstanceId = offer.FeatureInstanceId();
    event.analyticsId = offer.GetAnalyticsId();
    event.globalCooldownTimestamp = GlobalCooldown();
    event.location = "MapIdle";
    if constexpr (std::is_base_of_v<SpecialOfferPurchaseBasicEvent, Event>) {
        event.purchaseType = offerTypes[static_cast<std::size_t>(offer.GetType())];
        event.iapIdentifier = offer.GetIAPIdentifierNow();
        event.coinPrice = offer.GetCoinPriceNow();
        event.rewards = offer.GetCommaSeparatedRewardList();
    }
    return event;
}

void SpecialOfferReports::LogSpecialOfferFlowStarted(const SpecialOffer& offer, FlowStartedReason reason) {
    auto event = About<SpecialOfferFlowStartedEvent>(offer);
    event.flowStartedReason = startReasons[static_cast<std::size_t>(reason)];
    analytics->LogEvent(std::move(event));
}
void SpecialOfferReports::LogSpecialOfferActivated(const SpecialOffer& offer) {
    analytics->LogEvent(About<SpecialOfferActivatedEvent>(offer));
}
// Reports of this kind contain neither the name nor the place of the offer.
void SpecialOfferReports::LogSpecialOfferDeactivated(const std::string& featureInstanceId, DeactivationReason reason) {
    SpecialOfferDeactivatedEvent event;
    event.featureInstanceId = featureInstanceId;
    event.globalCooldownTimestamp = GlobalCooldown();
    event.deactivationReason = endReasons[static_cast<std::size_t>(reason)];
    analytics->LogEvent(std::move(event));
}

void SpecialOfferReports::LogSpecialOfferBuyStarted(const SpecialOffer& offer) {
    analytics->LogEvent(About<SpecialOfferBuyStartedEvent>(offer));
}
void SpecialOfferReports::LogSpecialOfferBuyAborted(const SpecialOffer& offer) {
    analytics->LogEvent(About<SpecialOfferBuyAbortedEvent>(offer));
}
void SpecialOfferReports::LogSpecialOfferBuyPurchased(const SpecialOffer& offer, bool wasDeferred) {
    auto event = About<SpecialOfferBuyPurchasedEvent>(offer);
    event.deferredPurchase = wasDeferred;
    analytics->LogEvent(std::move(event));
}

void SpecialOfferReports::LogSpecialOfferSelectorNoOfferAvailable(const std::vector<SpecialOffer>& allOffers,
                                                                  const std::string& reason) {
    SpecialOfferSelectorNoOfferAvailableEvent event;
    event.noOfferAvailableReason = reason;
    event.serverTime = DateTime::FromUnixSeconds(features->ServerTime());
    event.allOffersNames = Join(allOffers, [](const auto& offer) { return offer.GetAnalyticsId(); });
    event.allOffersActivationState =
        Join(allOffers, [](const auto& offer) { return offer.IsActivated() ? "activated" : "not-activated"; });
    event.allOffersLastShowingTimeStamp = Join(allOffers, [](const auto& offer) {
        return DateTime::FromUnixSeconds(offer.GetLastShowingTimeStamp()).Format("yyyy-MM-dd HH:mm:ss");
    });
    event.allOffersValidationInfo = Join(allOffers, [](const auto& offer) { return offer.GetValidationInfo(); });
    event.allOffersFeatureInstanceId = Join(allOffers, [](const auto& offer) { return offer.FeatureInstanceId(); });
    event.globalCooldownTimestamp = GlobalCooldown();

    std::string summary = reason;
    for (const auto* part : {&event.allOffersNames, &event.allOffersValidationInfo, &event.allOffersActivationState,
                             &event.allOffersFeatureInstanceId, &event.allOffersLastShowingTimeStamp})
        summary += part->value_or("");
    constexpr const char* key = "lastNoOfferAvailableEvent";
    if (VantrelPlayerPrefs::GetSecuredString(key) == summary) return;
    VantrelPlayerPrefs::SetSecuredString(key, std::move(summary));
    analytics->LogEvent(std::move(event));
}
