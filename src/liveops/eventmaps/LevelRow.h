// What the treasure hunt and the one-life challenge share: a map with one row of levels, and a chest at its end.
#pragma once

#include "liveops/eventmaps/MapFeature.h"

struct LevelRowConfig {
    int LevelRequired = 0;
    bool FeatureEnabled = false;
    std::vector<ItemAmount> Rewards;
    FeatureNotificationSettings NotificationSettings;

    static void Describe(auto& type) {
        type.Json("LevelRequired", &LevelRowConfig::LevelRequired)
            .Json("Enabled", &LevelRowConfig::FeatureEnabled)
            .Json("Rewards", &LevelRowConfig::Rewards)
            .Json("FeatureNotificationSettings", &LevelRowConfig::NotificationSettings);
    }
};

struct LevelRowMetaData final : FeatureMetaData {
    int levelSetOverrideIndex = 0;  // which set is played, from 1 on; any other number leaves it to the instance
    static void Describe(auto& type) { type.Json("levelSetOverrideIndex", &LevelRowMetaData::levelSetOverrideIndex); }
};

// A map with several rows of levels, called sets. Each instance of the event plays one of them, the same on all
// devices.
class LevelRow : public MapFeature {
public:
    using MapFeature::MapFeature;

    virtual int FarthestCompletedLevel() const = 0;  // in the set; -1 before the first, and without an instance
    int LevelCount() const;                          // without the chest
    int LevelsLeft() const { return LevelCount() - FarthestCompletedLevel() - 1; }
    bool HasPrize() const override { return IsRunning() && !IsFinished() && LevelCount() > 0 && LevelsLeft() < 1; }
    // Whether the player can still win. After the end of the event he can only if at most one level is left.
    bool CanBeWon() const { return IsRunning() && !IsFinished() && (!ShouldDeactivateFeature() || LevelsLeft() < 2); }
    LevelProxy GetNextLevel() const;  // invalid when there is none
    std::string TimeLeftAsText() const override;

    bool IsSwitchedOn() const override { return Config()->FeatureEnabled; }
    int LevelSet(int sets) const override;
    std::optional<LevelAccomplishment> Result(int index) const override;

protected:
    bool GiveReward() override;
    virtual std::shared_ptr<const LevelRowConfig> Config() const = 0;
    virtual const char* RewardCause() const = 0;
    int LevelRequired() const override { return Config()->LevelRequired; }
    std::vector<ItemAmount> ConfiguredRewards() const override { return Config()->Rewards; }
};

class LevelRowMapFlow : public EventMapFlow {
public:
    LevelRowMapFlow(std::shared_ptr<LevelRow> row, std::shared_ptr<MapFacade> maps)
        : EventMapFlow(row->Map(), std::move(maps)), row(std::move(row)) {}
    int GetFarthestUnlockedDotIndex() const override { return row->FarthestCompletedLevel() + 1; }

protected:
    bool IsRunning() const override { return row->IsRunning() && !row->IsFinished(); }
    std::string TimeLeftAsText() const override { return row->TimeLeftAsText(); }
    std::shared_ptr<IFlow> CreatePlayFlow(int dotIndex) override;
    Routine PlayOut(int dotToOpen) override;
    void ChestTapped() override;

    virtual std::shared_ptr<IFlow> CreatePlayFlow(const LevelProxy& level) = 0;

    const std::shared_ptr<LevelRow> row;
};
