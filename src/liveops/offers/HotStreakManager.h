#pragma once

#include <memory>
#include <string>
#include <vector>

#include "analytics/Analytics.h"
#include "inventory/InventoryItem.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "lobby/IHotStreak.h"
#include "platform/Configuration.h"
#include "platform/MapPopupManager.h"

// The boosters with which each main level begins after this many wins: one of each, whatever its amount.
struct HotStreakTier {
    int RequiredWins = 0;
    std::vector<ItemAmount> Bonuses;
    static void Describe(auto& type) {
        type.Json("RequiredWins", &HotStreakTier::RequiredWins).Json("Bonuses", &HotStreakTier::Bonuses);
    }
};

// Where the player stands. Without a streak there are no wins, no tiers and no boosters.
struct HotStreakStanding {
    int wins = 0;
    std::vector<HotStreakTier> tiers;  // the one with the fewest wins first

    int CurrentTierIndex() const;  // -1 below the first
    std::vector<ItemAmount> CurrentTierBonus() const;
    int MaxWins() const;
    // From 0 to 1: each tier is as long as the others, however many wins it takes.
    float CalculateProgressAsPercentage() const;
};

struct HotStreakConfig {
    bool FeatureEnabled = false;
    // The farthest level that the player must have reached, for streaks that the backend plans and for the first one.
    int LevelRequiredGlobal = 0, LevelRequiredLocal = 0;
    // How long the first streak lasts.
    int MaxPlayTimeDurationLocal = 0;  // seconds
    std::vector<HotStreakTier> Tiers;
    FeatureNotificationSettings NotificationSettings;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"HotStreakConfig"})
            .Json("FeatureEnabled", &HotStreakConfig::FeatureEnabled)
            .Json("LevelRequiredGlobal", &HotStreakConfig::LevelRequiredGlobal)
            .Json("LevelRequiredLocal", &HotStreakConfig::LevelRequiredLocal);
        type.Json("MaxPlayTimeDurationLocal", &HotStreakConfig::MaxPlayTimeDurationLocal)
            .Json("Tiers", &HotStreakConfig::Tiers)
            .Json("FeatureNotificationSettings", &HotStreakConfig::NotificationSettings);
    }
};

struct HotStreakMetaData : FeatureMetaData {
    std::vector<HotStreakTier> Tiers;
    static void Describe(auto& type) { type.Json("Tiers", &HotStreakMetaData::Tiers); }
};

struct HotStreakInstanceCustomData final : FeatureInstanceCustomData {
    int Progress = 0;  // wins
    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>().Json("pr", &HotStreakInstanceCustomData::Progress);
    }
};
struct HotStreakTypeCustomData final : FeatureTypeCustomData {
    bool HasEverStartedLocalFeature = false;
    static void Describe(auto& type) {
        type.template Extends<FeatureTypeCustomData>().Json("clf",
                                                            &HotStreakTypeCustomData::HasEverStartedLocalFeature);
    }
};

// Main levels that are won for the first time, one after the other, make a streak; a lost one ends it. While it stands
// in a tier, every main level begins with the tier's boosters. The first streak is everybody's own, and begins as soon
// as the player has come far enough; the backend plans those after it.
class HotStreakManager final
    : public FeatureTypeHandler<HotStreakInstanceCustomData, HotStreakMetaData, HotStreakTypeCustomData>,
      public IFeatureNotifications,
      public IHotStreak {
public:
    HotStreakManager(std::weak_ptr<IFeatureManager> manager, IPlayFlowEvents& playFlows,
                     std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<IAnalytics> analytics);

    bool IsHotStreakActive() const override;
    int SecondsLeft() const override;  // -1 without a streak
    HotStreakStanding Standing() const;
    int Progress() const override { return Standing().wins; }
    int MaxWins() const override { return Standing().MaxWins(); }
    std::vector<ItemAmount> CurrentTierBonus() const override { return Standing().CurrentTierBonus(); }

    // Whether the streak has changed since the player last saw it.
    bool ProgressChanged() const { return progressChanged; }
    Routine ShowProgressViewAndWait();

    // ---- To begin one
    bool ShouldActivateLocalHotStreak() const;
    bool ShouldActivateHotStreak() const;  // a planned one
    void ActivateHotStreak(bool isLocal);

    // ---- As a live event
    std::string_view FeatureType() const override { return "hot-streak"; }
    bool IsMainMapFeature() const override { return true; }
    int MetaDataVersion() const override { return 2; }
    bool IsSound(const FeatureData& planned) const override { return !GetMetaData(planned)->Tiers.empty(); }
    std::optional<Json> UpgradeMetaData(const Json& metaData, int fromVersion, int toVersion) override;
    void FadeToBlack() override;
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override;
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    bool Counts(const LevelProxy& level) const;
    void IncreaseProgress(const LevelProxy& level);
    void ResetProgress(const LevelProxy& level);
    template <class E>
    void Log(E event, const LevelProxy& level) const;
    void SetProgress(int wins);
    void MergeFeatureInstanceStates(HotStreakInstanceCustomData& merged, const HotStreakInstanceCustomData& current,
                                    const HotStreakInstanceCustomData& cloud) override;
    void MergeFeatureTypeState(HotStreakTypeCustomData& merged, const HotStreakTypeCustomData& current,
                               const HotStreakTypeCustomData& cloud) override;

    ConfigGetter<HotStreakConfig> config;
    std::shared_ptr<IAnalytics> analytics;
    bool progressChanged = false;
    Subscription playFlowCreated;
};

// What the map shows of it by itself: HotStreakStartPopup, HotStreakProgressPopup and HotStreakSessionPopup.
std::vector<std::shared_ptr<IMapPopup>> MakeHotStreakPopups(const std::shared_ptr<HotStreakManager>& manager);
