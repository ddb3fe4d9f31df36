#include "content/DeviceTier.h"

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "content/TieredPerformanceSystemBuilder.h"
#include "engine/assets/Resources.h"
#include "runtime/LocalStorage.h"

namespace {

using TierType = Tier::TierType;
using MappingInfo = Tier::DeviceToTierMappingInfo;

struct PersistableTier {
    TierType tier = TierType::None;
    static void Describe(auto& type) { type.Json("Tier", &PersistableTier::tier); }
};

struct DeviceTierSelectedEvent {
    std::string tier, rawModel;
    int passmark = 0;
    std::string mappingInfo, databaseName, threshold;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"deviceTierSelected"})
            .Parameter("Tier", &DeviceTierSelectedEvent::tier)
            .Parameter("RawModel", &DeviceTierSelectedEvent::rawModel);
        type.Parameter("Passmark", &DeviceTierSelectedEvent::passmark)
            .Parameter("MappingInfo", &DeviceTierSelectedEvent::mappingInfo);
        type.Parameter("DatabaseName", &DeviceTierSelectedEvent::databaseName)
            .Parameter("Threshold", &DeviceTierSelectedEvent::threshold);
    }
};

// A built-in list of models. An empty one when it is missing.
Json ReadModels(const std::string& name) { return Json::Parse(Resources::LoadBytes(name + ".json").value_or("{}")); }

TierType TierOf(int passmark, const PassmarkDatabaseConfiguration& thresholds) {
    if (thresholds.ThresholdNormalToHigh > 0 && passmark >= thresholds.ThresholdNormalToHigh) return TierType::High;
    if (thresholds.ThresholdLowToNormal > 0 && passmark <= thresholds.ThresholdLowToNormal) return TierType::Low;
    return passmark > 0 ? TierType::Normal : TierType::None;
}

Tier ChosenByHand(TierType tier) { return {tier, MappingInfo::UserMapping, 0, "UserSelected"}; }

class DeviceTier final : public IDeviceTier {
public:
    DeviceTier(std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IAnalytics> analytics,
               std::string model, std::shared_ptr<ApplicationExit> exit)
        : configuration(std::move(configuration)),
          analytics(std::move(analytics)),
          model(std::move(model)),
          exit(std::move(exit)) {}

    const Tier& GetTier() override {
        if (!found) {
            const TierType chosen = storage.Load().tier;
            found = chosen == TierType::None ? FindDefault() : ChosenByHand(chosen);
            Report(*found);
            TierChanged.Raise(*found);
        }
        return *found;
    }

    void SetTierAndQuit(TierType tier) override {
        if (tier == GetTier().CurrentTier) return;
        storage.Save({tier});
        Report(ChosenByHand(tier));
        exit->quit();
    }

private:
    Tier FindDefault() const {
        for (const PassmarkDatabaseConfiguration& database :
             configuration->GetConfig<TieredPerformanceConfig>()->Android) {
            const auto passmark = ReadModels(database.File)[model].AsNumber();
            if (!passmark) continue;
            const Tier tier{TierOf(static_cast<int>(*passmark), database),
                            MappingInfo::PassmarkMapping,
                            static_cast<int>(*passmark),
                            database.File,
                            database.ThresholdLowToNormal,
                            database.ThresholdNormalToHigh};
            if (tier.CurrentTier != TierType::None) return tier;
            break;
        }
        const std::string known = Text::ToLower(ReadModels("RawModelToTier")[model].ToText());
        if (known == "low") return {TierType::Low, MappingInfo::FallbackMapping, 0, "Fallback"};
        if (known == "high") return {TierType::High, MappingInfo::FallbackMapping, 0, "Fallback"};
        return {};
    }

    void Report(const Tier& tier) const {
        analytics->LogEvent(DeviceTierSelectedEvent{std::string(NameOf(tier.CurrentTier)), model, tier.Passmark,
                                                    std::string(NameOf(tier.MappingInfo)), tier.DatabaseName,
                                                    fmt::format("{}, {}", tier.LowerThreshold, tier.UpperThreshold)});
    }

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<IAnalytics> analytics;
    std::string model;
    std::shared_ptr<ApplicationExit> exit;
    LocalStorageJSONObject<PersistableTier> storage{"TieredPerformance", "PersistedTier"};
    std::optional<Tier> found;
};

}  // namespace

TieredPerformanceSystem TieredPerformanceSystemBuilder::Build() {
    const auto& [configuration, analytics, system, exit] = needed;
    return {std::make_shared<DeviceTier>(configuration, analytics, system->GetModel(), exit)};
}
template BuilderInfo BuilderOf<TieredPerformanceSystemBuilder>();
