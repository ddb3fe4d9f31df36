#pragma once

#include "liveops/eventmaps/LevelRow.h"
#include "platform/Configuration.h"

struct OneLifeChallengeConfig final : LevelRowConfig {
    static void Describe(auto& type) {
        type.template Extends<LevelRowConfig>().With(ConfigProvider{"OneLifeChallengeConfig"});
    }
};

struct OneLifeChallengeInstanceCustomData final : MapFeatureInstanceCustomData {
    int Revision = 0;  // grows with each change, so that a lost run counts for other devices, too
    int FarthestCompletedLevel = -1;

    static void Describe(auto& type) {
        type.template Extends<MapFeatureInstanceCustomData>()
            .Json("rv", &OneLifeChallengeInstanceCustomData::Revision)
            .Json("pr", &OneLifeChallengeInstanceCustomData::FarthestCompletedLevel);
    }
};

// Levels that have to be won one after the other. If the player loses one, he begins with the first again.
class OneLifeChallengeManager final
    : public MapFeatureHandler<LevelRow, OneLifeChallengeInstanceCustomData, LevelRowMetaData> {
public:
    using MapFeatureHandler::MapFeatureHandler;

    int FarthestCompletedLevel() const override;
    void LevelCompleted(const LevelProxy& level) { SetProgress(level.Index()); }
    void ResetProgress() { SetProgress(-1); }

    MapIdentifier Map() const override { return "OneLifeChallenge"; }

    std::string_view FeatureType() const override { return "one-life-challenge"; }
    std::optional<Json> UpgradeMetaData(const Json&, int, int) override { return std::nullopt; }
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return Config()->NotificationSettings;
    }
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    std::shared_ptr<const LevelRowConfig> Config() const override {
        return services.configuration->GetConfig<OneLifeChallengeConfig>();
    }
    const char* RewardCause() const override { return "OneLifeChallenge"; }
    std::string StartView() const override { return "OneLifeChallengeStartInfoView"; }
    std::string EndView() const override { return "OneLifeChallengeEndedView"; }
    std::shared_ptr<IFlow> CreateMapFlow() override;
    void SetProgress(int level);
    void MergeProgress(OneLifeChallengeInstanceCustomData& merged, const OneLifeChallengeInstanceCustomData& current,
                       const OneLifeChallengeInstanceCustomData& cloud) override;
};
