/*
 * Connects the game to an attribution service through IAttributionSdk. Build starts the SDK with
 * its keys, then registers a listener that passes on external analytics events and a partner that
 * makes click and impression links. In the other direction, conversion values reported by the SDK
 * become analytics events. AttributionLog is an SDK that writes what it is told to the debug log.
 */
#include "analytics/Attribution.h"

#include "analytics/AttributionSystemBuilder.h"
#include "base/Log.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr std::string_view partnerName = "attribution", displayName = "Attribution";

// Works byte by byte, so a character of several UTF-8 bytes becomes several escapes: "Ü" gives
// "%C3%9C" and a space "%20".
std::string EscapeForUrl(std::string_view text) {
    constexpr std::string_view plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
    std::string escaped;
    for (const char byte : text) {
        if (plain.contains(byte))
            escaped += byte;
        else
            escaped += fmt::format("%{:02X}", static_cast<unsigned char>(byte));
    }
    return escaped;
}

// Begins with "&", so the address must already contain its "?" and a first parameter. Empty values
// are left out together with their name.
void AddParameter(std::string& url, std::string_view name, std::string_view value) {
    if (!value.empty()) url.append("&").append(name).append("=").append(EscapeForUrl(value));
}

// Tells the service what the game tells everybody outside.
class AttributionExternalAnalyticsListener final : public IExternalAnalyticsListener {
public:
    explicit AttributionExternalAnalyticsListener(std::shared_ptr<IAttributionSdk> sdk) : sdk(std::move(sdk)) {}

    void Track(std::string_view eventName, AnyReference value) override {
        if (eventName.empty()) return;
        if (eventName == "in_app_purchase") {
            // A purchase event whose value has another type is dropped and not sent as an ordinary
            // event.
            if (const auto* purchase = value.As<InAppPurchaseDTO>()) sdk->SendInAppPurchase(*purchase);
        } else if (value.IsEmpty()) {
            sdk->SendEvent(eventName);
        } else {
            sdk->SendEvent(eventName, value);
        }
    }

private:
    std::shared_ptr<IAttributionSdk> sdk;
};

class AttributionMobileMeasurementPartner final : public IMobileMeasurementPartner {
public:
    // The hosts are read once here, so the constants needn't outlive the constructor.
    AttributionMobileMeasurementPartner(std::shared_ptr<ISystemInfo> systemInfo, const IConstantsProvider& constants)
        : systemInfo(std::move(systemInfo)),
          clickHost(constants.GetConstantValue("ATTRIBUTION_CLICK_HOST")),
          impressionHost(constants.GetConstantValue("ATTRIBUTION_IMPRESSION_HOST")) {}

    std::string_view Name() const override { return partnerName; }
    std::optional<std::string> GetClickTrackingUrl(const std::string& gameId, const std::string& trackerToken,
                                                   const AdvertisingInfo& info) const override {
        return MakeUrl(clickHost, gameId, trackerToken, info);
    }
    std::optional<std::string> GetImpressionTrackingUrl(const std::string& gameId, const std::string& trackerToken,
                                                        const AdvertisingInfo& info) const override {
        return MakeUrl(impressionHost, gameId, trackerToken, info);
    }

private:
    // The token names the game and the link: "app/link".
    std::optional<std::string> MakeUrl(const std::string& host, const std::string& gameId, const std::string& token,
                                       const AdvertisingInfo& info) const {
        // A service without a host is switched off, which is no reason for a log line, unlike a
        // missing token.
        if (host.empty()) return std::nullopt;
        const auto parts = Text::Split(token, '/');
        // "A/B" passes; "", "A" and "A/" don't. Parts after the second are ignored.
        if (parts.size() < 2 || parts[0].empty() || parts[1].empty()) {
            Log::Info("no tracking token is configured for the game '{}'", gameId);
            return std::nullopt;
        }
        std::string url = fmt::format("{}/{}/{}?_smtype=3", host, EscapeForUrl(parts[0]), EscapeForUrl(parts[1]));
        // Without a campaign the fields are empty, so AddParameter skips pcid, pcrn and cl.
        const CampaignInfo campaign = info.campaign.value_or(CampaignInfo());
        AddParameter(url, "pcn", gameId);
        AddParameter(url, "pcid", campaign.id);
        AddParameter(url, "pscn", info.groupContext);
        AddParameter(url, "pcrn", campaign.creativeName);
        AddParameter(url, "p", systemInfo->GetDeviceType());
        AddParameter(url, "ve", systemInfo->GetOperatingSystemVersion().ToString());
        AddParameter(url, "aifa", systemInfo->GetAdvertisingId());
        AddParameter(url, "cl", campaign.requestId);
        AddParameter(url, "pssid", systemInfo->GetPackageName());
        AddParameter(url, "andi", systemInfo->GetDeviceId());
        return url;
    }

    std::shared_ptr<ISystemInfo> systemInfo;
    std::string clickHost, impressionHost;
};

}  // namespace

void AttributionLog::SendEvent(std::string_view name) {
    VantrelLogger::Debug("Attribution", [&] { return std::string(name); });
}
// Writes an int or a string as it is. As gives null for a type that doesn't match, and other
// values are just mentioned.
void AttributionLog::SendEvent(std::string_view name, AnyReference value) {
    VantrelLogger::Debug("Attribution", [&] {
        const int* number = value.As<int>();
        const std::string* text = value.As<std::string>();
        return fmt::format("{} {}", name, number ? std::to_string(*number) : text ? *text : "with a value");
    });
}
void AttributionLog::SendInAppPurchase(const InAppPurchaseDTO& purchase) {
    VantrelLogger::Debug("Attribution", [&] { return "purchase of " + purchase.identifier; });
}

AttributionSystem AttributionSystemBuilder::Build() {
    const auto& [externalAnalytics, analytics, systemInfo, configuration, partners, force, constants, sdk] = needed;
    // The service handles SKAdNetwork if that is forced or if the configuration names exactly
    // "attribution", in lower case.
    const bool handlesSKAdNetwork =
        force->Force() ||
        configuration->GetConfig<MobileMeasurementPartnerConfig>()->partnerHandlingSKAdNetwork == partnerName;
    // Started before the listener is registered, so that no event reaches the SDK ahead of its
    // settings.
    sdk->Start({.apiKey = constants->GetConstantValue("ATTRIBUTION_API_KEY"),
                .apiSecret = constants->GetConstantValue("ATTRIBUTION_API_SECRET"),
                .userId = systemInfo->GetDeviceId(),
                .handlesSKAdNetwork = handlesSKAdNetwork,
                .conversionValueUpdated = [analytics = analytics](int value) {
                    SKAdNetworkConversionValueUpdatedEvent event;
                    event.conversionValue = value;
                    event.provider = displayName;
                    analytics->LogEvent(std::move(event));
                }});
    // The listener shares the SDK that was just started.
    externalAnalytics->RegisterListener(std::make_shared<AttributionExternalAnalyticsListener>(sdk));
    partners->Register(std::make_shared<AttributionMobileMeasurementPartner>(systemInfo, *constants));
    return {};
}
template BuilderInfo BuilderOf<AttributionSystemBuilder>();
