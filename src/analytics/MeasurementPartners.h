// Services that know through which advertisement a player came to the game, and that count those who go from here to
// another game of ours.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "analytics/BasicEvent.h"
#include "base/Event.h"
#include "platform/ConfigProvider.h"

struct CampaignInfo {
    std::string id, requestId, creativeName;
};
// Where another game is advertised.
struct AdvertisingInfo {
    std::string groupContext;
    std::optional<CampaignInfo> campaign;
};

// Where this installation comes from, as far as it is known.
struct PersistableAttribution {
    std::optional<std::string> network, adgroup, campaign, creative, clickLabel;
    static void Describe(auto& type) {
        type.Json("network", &PersistableAttribution::network)
            .Json("adgroup", &PersistableAttribution::adgroup)
            .Json("campaign", &PersistableAttribution::campaign)
            .Json("creative", &PersistableAttribution::creative)
            .Json("clickLabel", &PersistableAttribution::clickLabel);
    }
};

class IMobileMeasurementPartner {
public:
    virtual ~IMobileMeasurementPartner() = default;
    // By which the data of advertised games names this partner's tokens.
    virtual std::string_view Name() const = 0;
    // Whoever shows or opens another game asks for these addresses, and calls them. None: there is nothing to call.
    virtual std::optional<std::string> GetClickTrackingUrl(const std::string& gameId, const std::string& trackerToken,
                                                           const AdvertisingInfo& info) const = 0;
    virtual std::optional<std::string> GetImpressionTrackingUrl(const std::string& gameId,
                                                                const std::string& trackerToken,
                                                                const AdvertisingInfo& info) const = 0;

    Event<const PersistableAttribution&> attributionReceived;
};

class IMobileMeasurementPartnerRegistry {
public:
    virtual ~IMobileMeasurementPartnerRegistry() = default;
    virtual void Register(std::shared_ptr<IMobileMeasurementPartner> partner) = 0;
    virtual const std::vector<std::shared_ptr<IMobileMeasurementPartner>>& GetMeasurementPartners() const = 0;
};

class IPersistableAttributionCache {
public:
    virtual ~IPersistableAttributionCache() = default;
    virtual const PersistableAttribution& GetAttribution() const = 0;
    virtual void SetAttribution(PersistableAttribution attribution) = 0;
    Event<> attributionChanged;
};

struct MobileMeasurementPartnerConfig {
    std::string partnerHandlingSKAdNetwork = "adjust";
    static void Describe(auto& type) {
        type.With(ConfigProvider{"mobileMeasurementPartnerConfig"})
            .Json("PartnerHandlingSKAdNetwork", &MobileMeasurementPartnerConfig::partnerHandlingSKAdNetwork);
    }
};

// The number from 0 to 63 by which an advertising network is told what became of an installation.
struct SKAdNetworkConversionValueUpdatedEvent : BasicEvent {
    int conversionValue = 0;
    std::string provider;
    static void Describe(auto& type) {
        using Event = SKAdNetworkConversionValueUpdatedEvent;
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"sKAdNetworkConversionValueUpdated"});
        type.Parameter("ConversionValue", &Event::conversionValue).Parameter("Provider", &Event::provider);
    }
};
