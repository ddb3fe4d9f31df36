#pragma once

#include "liveops/eventmaps/LevelRow.h"
#include "platform/Configuration.h"

struct TreasureHuntConfig final : LevelRowConfig {
    static void Describe(auto& type) {
        type.template Extends<LevelRowConfig>().With(ConfigProvider{"TreasureHuntConfig"});
    }
};

struct TreasureHuntInstanceCustomData final : MapFeatureInstanceCustomData {
    int farthestCompletedLevel = -1;
    static void Describe(auto& type) {
        type.template Extends<MapFeatureInstanceCustomData>().Json(
            "progress", &TreasureHuntInstanceCustomData::farthestCompletedLevel);
    }
};

// Levels that lead to a treasure. If the player loses one, he tries it again.
class TreasureHuntManager final : public MapFeatureHandler<LevelRow, TreasureHuntInstanceCustomData, LevelRowMetaData> {
public:
    using MapFeatureHandler::MapFeatureHandler;

    int FarthestCompletedLevel() const override;
    void LevelCompleted(const LevelProxy& level);

    MapIdentifier Map() const override { return "TreasureHunt"; }

    std::string_view FeatureType() const override { return "treasure-hunt"; }
    int MetaDataVersion() const override { return 2; }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) override;
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return Config()->NotificationSettings;
    }
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    std::shared_ptr<const LevelRowConfig> Config() const override {
        return services.configuration->GetConfig<TreasureHuntConfig>();
    }
    const char* RewardCause() const override { return "TreasureHuntReward"; }
    std::string StartView() const override { return "TreasureHuntRewardInfoView"; }
    std::string EndView() const override { return "TreasureHuntEndedView"; }
    std::shared_ptr<IFlow> CreateMapFlow() override;
    void MergeProgress(TreasureHuntInstanceCustomData& merged, const TreasureHuntInstanceCustomData& current,
                       const TreasureHuntInstanceCustomData& cloud) override {
        merged.farthestCompletedLevel = std::max(current.farthestCompletedLevel, cloud.farthestCompletedLevel);
    }
};
