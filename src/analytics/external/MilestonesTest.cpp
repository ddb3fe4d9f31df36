/*
 * Tests external analytics as a whole, built with the real builders around a pretended device and
 * SDK. Completed levels run from the progression logger through external analytics to the
 * attribution listener and end in the text that Sdk collects. The other tests ask the registered
 * partner for links and let it report an attribution. Each test calls BuildAttribution first,
 * because this registers the listener and the partner.
 */
#include <gtest/gtest.h>

#include "analytics/Attribution.h"
#include "analytics/AttributionSystemBuilder.h"
#include "analytics/ExternalAnalyticsProgressionEventsClientSystemBuilder.h"
#include "analytics/ExternalAnalyticsProgressionEventsSystemBuilder.h"
#include "analytics/ExternalAnalyticsSystemBuilder.h"
#include "analytics/MobileMeasurementPartnerSystemBuilder.h"
#include "analytics/ProgressionEvents.h"
#include "platform/PretendDevice.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

// Joins all calls into one text, so that a test can compare their order as well. Values sent with
// SendEvent must be ints, because the result of As is used unchecked.
struct Sdk final : IAttributionSdk {
    Settings settings;
    std::string heard;

    void Start(Settings given) override { settings = std::move(given); }
    void SendEvent(std::string_view name) override { heard += fmt::format("{}; ", name); }
    void SendEvent(std::string_view name, AnyReference value) override {
        heard += fmt::format("{} {}; ", name, *value.As<int>());
    }
    void SendInAppPurchase(const InAppPurchaseDTO& purchase) override { heard += purchase.identifier + "; "; }
};

struct Installed final : IInstallTime {
    // One hour after the installation, well within the first day.
    int seconds = 3600;
    int GetSecondsSinceFirstInstall() const override { return seconds; }
};

struct GetterFactory final : IConfigurationGetterFactory {
    // Levels 5 and 10 are milestones, and 5 also has one for the first 24 hours.
    std::shared_ptr<ConfigurationRepository> repository = std::make_shared<ConfigurationRepository>(
        R"({"ExternalAnalyticsProgressionEventsConfig":
            {"Enabled":true,"CompletedLevels":{"Values":[5,10],"InFirst24Hours":[5]}}})");
    std::shared_ptr<IConfigurationManager> Manager() const override { return repository; }
};

struct MilestonesTest : testing::Test {
    std::shared_ptr<IExternalAnalytics> external = ExternalAnalyticsSystemBuilder().Build().externalAnalytics;
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<Sdk> sdk = std::make_shared<Sdk>();
    MobileMeasurementPartnerSystem partners = MobileMeasurementPartnerSystemBuilder().Build();

    // The impression host is left empty on purpose, so that the partner has a click service but no
    // impression service.
    void BuildAttribution() {
        const ConstantsProvider::Constants constants{{"ATTRIBUTION_API_KEY", "key"},
                                                     {"ATTRIBUTION_API_SECRET", "secret"},
                                                     {"ATTRIBUTION_CLICK_HOST", "https://click"},
                                                     {"ATTRIBUTION_IMPRESSION_HOST", ""}};
        AttributionSystemBuilder({external, analytics,
                                  std::make_shared<PretendDevice>(DeviceFacts{
                                      .deviceId = "me", .operatingSystem = "Linux 6.1.0", .packageName = "game"}),
                                  std::make_shared<ConfigurationRepository>(),
                                  partners.mobileMeasurementPartnerRegistry,
                                  std::make_shared<AttributionForceSKAdNetworkHandling>(),
                                  std::make_shared<ConstantsProvider>(constants), sdk})
            .Build();
    }
};

}  // namespace

TEST_F(MilestonesTest, MilestonesReachTheServicesOutside) {
    BuildAttribution();
    const auto client = ExternalAnalyticsProgressionEventsClientSystemBuilder().Build();
    const auto installed = std::make_shared<Installed>();
    const auto configuration = std::make_shared<GetterFactory>();
    // Both sides must share client.progressionEvents, through which the logger's calls reach this
    // system.
    ExternalAnalyticsProgressionEventsSystemBuilder({client.progressionEvents, external, installed, configuration})
        .Build();
    client.logger->LogLevelCompleted(5);
    // Exactly 24 hours, which is no longer within the first day: the second completion of level 5
    // lacks "level_completed_24h_5".
    installed->seconds = 86400;
    client.logger->LogLevelCompleted(5);
    client.logger->LogLevelCompleted(6);
    // Level 6 is no milestone and gives just the general event. The exchange empties the text for
    // the next part.
    EXPECT_EQ(std::exchange(sdk->heard, ""),
              "level_completed 5; level_completed_5; level_completed_24h_5; level_completed 5; level_completed_5; "
              "level_completed 6; ");
    // With an empty configuration level 5 sends nothing at all, so the settings are read anew and
    // not kept from the start.
    configuration->repository->Set(Json::Parse("{}"));
    client.logger->LogLevelCompleted(5);
    // The listener drops an event without a name, so this leaves no trace in the text.
    external->Track("");
    external->Track("in_app_purchase", InAppPurchaseDTO{.identifier = "coins"});
    EXPECT_EQ(sdk->heard, "coins; ");
    EXPECT_EQ(sdk->settings.userId, "me");
    // Plays the part of the SDK reporting a value, which must arrive as an analytics event.
    sdk->settings.conversionValueUpdated(7);
    EXPECT_EQ(analytics->events.at(0).parameters["ConversionValue"].AsInteger(), 7);
}

TEST_F(MilestonesTest, LinksTellWhereAPlayerCameFrom) {
    BuildAttribution();
    const auto partner = partners.mobileMeasurementPartnerRegistry->GetMeasurementPartners().at(0);
    // The first has a group but no campaign, the second the reverse, so each link lacks the
    // parameters of the other. The campaign's three texts come out as pcid, cl and pcrn.
    const AdvertisingInfo plain{"map", {}}, campaign{"", CampaignInfo{"7", "r", "a cat & more"}};
    EXPECT_EQ(partner->GetClickTrackingUrl("other", "A/B", plain),
              "https://click/A/B?_smtype=3&pcn=other&pscn=map&p=Android&ve=6.1.0&pssid=game&andi=me");
    // The space in the token is escaped too, while the slash between its parts stays a separator.
    EXPECT_EQ(partner->GetClickTrackingUrl("other", "A b/B", campaign),
              "https://click/A%20b/B?_smtype=3&pcn=other&pcid=7&pcrn=a%20cat%20%26%20more&p=Android&ve=6.1.0&cl=r"
              "&pssid=game&andi=me");
    EXPECT_FALSE(partner->GetClickTrackingUrl("other", "", plain));
    EXPECT_FALSE(partner->GetClickTrackingUrl("other", "A", plain));
    EXPECT_FALSE(partner->GetImpressionTrackingUrl("other", "A/B", plain));  // there is no such service
}

TEST_F(MilestonesTest, RemembersWhereTheInstallationComesFrom) {
    BuildAttribution();
    const auto partner = partners.mobileMeasurementPartnerRegistry->GetMeasurementPartners().at(0);
    // The partner is in the registry already. If this subscribed again, the report below would
    // count as two changes.
    partners.mobileMeasurementPartnerRegistry->Register(partner);
    int changes = 0;
    partners.persistableAttributionCache->attributionChanged.SubscribeForever([&] { ++changes; });
    // Expects that no attribution has been stored before this test.
    EXPECT_FALSE(partners.persistableAttributionCache->GetAttribution().network);
    partner->attributionReceived.Raise({.network = "organic"});
    EXPECT_EQ(changes, 1);
    // A newly built system has a cache of its own, so the value can come only from the storage.
    EXPECT_EQ(MobileMeasurementPartnerSystemBuilder().Build().persistableAttributionCache->GetAttribution().network,
              "organic");
}
