#pragma once

#include <string>
#include <vector>

#include "liveops/features/FeatureTypeHandler.h"
#include "liveops/offers/special/SpecialOfferMetaData.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"

struct SpecialOffersConfig {
    int GlobalCooldown = 0;  // seconds after any offer in which none comes a second time by itself
    int MinimumLevel = 0;    // that the player must have reached, as he counts them
    ::FeatureNotificationSettings NotificationSettings;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"SpecialOffersConfig"}).Json("GlobalCooldown", &SpecialOffersConfig::GlobalCooldown);
        type.Json("MinimumLevel", &SpecialOffersConfig::MinimumLevel)
            .Json("FeatureNotificationSettings", &SpecialOffersConfig::NotificationSettings);
    }
};

struct SpecialOfferCustomData final : FeatureTypeCustomData {
    std::int64_t GlobalCooldownTimestamp = 0;   // when any offer was shown last
    std::vector<std::string> PendingPurchases;  // offers that were bought, and whose rewards weren't shown yet

    static void Describe(auto& type) {
        type.template Extends<FeatureTypeCustomData>()
            .Json("gct", &SpecialOfferCustomData::GlobalCooldownTimestamp)
            .Json("pendingPurchases", &SpecialOfferCustomData::PendingPurchases);
    }
};
struct SpecialOfferInstanceCustomData final : FeatureInstanceCustomData {
    std::int64_t DidShowTimeStamp = 0;
    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>().Json("DidShowTimeStamp",
                                                                &SpecialOfferInstanceCustomData::DidShowTimeStamp);
    }
};

// Offers are live events of which many can run at once. Who shows them starts and ends them.
class SpecialOffersHandler final
    : public FeatureTypeHandler<SpecialOfferInstanceCustomData, SpecialOfferMetaData, SpecialOfferCustomData>,
      public IFeatureUrlFileHandler,
      public IFeatureNotifications {
public:
    static constexpr std::string_view type = "special-offer";

    SpecialOffersHandler(std::weak_ptr<IFeatureManager> manager, std::shared_ptr<IConfigurationManager> configuration)
        : FeatureTypeHandler(std::move(manager)), config(std::move(configuration)) {}

    std::string_view FeatureType() const override { return type; }
    bool AllowMultipleFeatureInstances() const override { return true; }
    int MetaDataVersion() const override { return 6; }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) override;
    void FeatureRemovedFromDashboard(const FeatureInstance&) override {}

    std::vector<std::string> GetUrlsToCache(const FeatureData& feature) const override;
    void FeatureInstanceWasHidden(const FeatureInstance&) override {}

    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return config.Get()->NotificationSettings;
    }
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    void MergeFeatureInstanceStates(SpecialOfferInstanceCustomData& merged,
                                    const SpecialOfferInstanceCustomData& current,
                                    const SpecialOfferInstanceCustomData& cloud) override;
    void MergeFeatureTypeState(SpecialOfferCustomData& merged, const SpecialOfferCustomData& current,
                               const SpecialOfferCustomData& cloud) override;

    ConfigGetter<SpecialOffersConfig> config;
};
