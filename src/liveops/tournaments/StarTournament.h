// The star tournament: a live event of some days. Each star that a level of the main map gains counts for whoever takes
// part, and in the end the first ones of his group get a prize.
#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "inventory/InventoryItem.h"
#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"

struct StarTournamentConfig {
    struct Reward {
        int Rank = -1;  // exactly this one
        std::vector<ItemAmount> Items;
        static void Describe(auto& type) { type.Json("Rank", &Reward::Rank).Json("Items", &Reward::Items); }
    };
    bool FeatureEnabled = false;
    int LevelRequired = 0;  // human number of the farthest level that is open
    std::vector<Reward> Rewards;
    FeatureNotificationSettings NotificationSettings;

    const Reward* RewardOf(int rank) const;  // null when there is none

    static void Describe(auto& type) {
        type.With(ConfigProvider{"StarTournamentConfig"})
            .Json("Enabled", &StarTournamentConfig::FeatureEnabled)
            .Json("LevelRequired", &StarTournamentConfig::LevelRequired);
        type.Json("Rewards", &StarTournamentConfig::Rewards)
            .Json("FeatureNotificationSettings", &StarTournamentConfig::NotificationSettings);
    }
};

struct StarTournamentInstanceCustomData final : FeatureInstanceCustomData {
    bool Participating = false;  // the player has been told of it
    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>().Json("Participating",
                                                                &StarTournamentInstanceCustomData::Participating);
    }
};

// Tells whether there is a tournament, and how the player stands to it. It stores nothing itself, and looks up each
// answer.
class StarTournamentFeatureHandler final
    : public FeatureTypeHandler<StarTournamentInstanceCustomData, FeatureMetaData, FeatureTypeCustomData>,
      public IFeatureNotifications {
public:
    StarTournamentFeatureHandler(std::weak_ptr<IFeatureManager> manager, std::shared_ptr<IMainProgression> progression,
                                 std::shared_ptr<IConfigurationManager> configuration)
        : FeatureTypeHandler(std::move(manager)),
          progression(std::move(progression)),
          config(std::move(configuration)) {}

    std::shared_ptr<const StarTournamentConfig> Config() const { return config.Get(); }
    bool IsFeatureEnabled() const { return Config()->FeatureEnabled; }
    bool HasActiveFeature() const { return IsFeatureEnabled() && FeatureTypeHandler::HasActiveFeature(); }
    bool Participating() const;
    void Participate();

    bool ShouldActivate() const;
    bool ShouldDeactivate() const { return ShouldDeactivateFeature(); }  // whether its time is over
    void Activate();
    void Deactivate();                         // only one that is over
    std::string GetFeatureInstanceId() const;  // of the one that runs, or else could be joined; or empty
    int GetSecondsLeft() const { return std::max(0, SecondsLeft()); }  // 0 without one
    std::string TimeLeft() const;                                      // as players read it

    std::string_view FeatureType() const override { return "star-tournament"; }
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override;
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    void MergeFeatureInstanceStates(StarTournamentInstanceCustomData& merged,
                                    const StarTournamentInstanceCustomData& current,
                                    const StarTournamentInstanceCustomData& cloud) override {
        merged.Participating = current.Participating || cloud.Participating;
    }
    void MergeFeatureTypeState(FeatureTypeCustomData&, const FeatureTypeCustomData&,
                               const FeatureTypeCustomData&) override {}

    std::shared_ptr<IMainProgression> progression;
    ConfigGetter<StarTournamentConfig> config;
};

void RegisterStarTournamentTypes();
