// The service that finds out through which advertisement a player came. It hears of the game's milestones, and counts
// those who go on to another game of ours.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "analytics/ExternalAnalytics.h"

// The service's own component on this device.
class IAttributionSdk {
public:
    struct Settings {
        std::string apiKey, apiSecret;
        std::string userId;               // as analytics know the player
        bool handlesSKAdNetwork = false;  // where there is such a network
        std::function<void(int value)> conversionValueUpdated;
    };
    virtual ~IAttributionSdk() = default;
    virtual void Start(Settings settings) = 0;
    virtual void SendEvent(std::string_view name) = 0;
    // Sends the event with one attribute, whose name is "value".
    virtual void SendEvent(std::string_view name, AnyReference value) = 0;
    virtual void SendInAppPurchase(const InAppPurchaseDTO& purchase) = 0;
};

// Whether the service tells the advertising network what became of an installation, whatever the configuration says.
class IForceSKAdNetworkHandling {
public:
    virtual ~IForceSKAdNetworkHandling() = default;
    virtual bool Force() const = 0;
};
class AttributionForceSKAdNetworkHandling final : public IForceSKAdNetworkHandling {
public:
    bool Force() const override { return true; }
};

// The service has no component for a desktop. This one tells the log what it would hear.
class AttributionLog final : public IAttributionSdk {
public:
    void Start(Settings) override {}
    void SendEvent(std::string_view name) override;
    void SendEvent(std::string_view name, AnyReference value) override;
    void SendInAppPurchase(const InAppPurchaseDTO& purchase) override;
};
