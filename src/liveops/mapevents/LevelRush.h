// A live event: for some hours, presents lie on some of the next levels of the main map. Whoever gets there in time
// opens them.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cloud/sync/IAccount.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/InventoryItem.h"
#include "levels/IMainProgression.h"
#include "liveops/features/FeatureTypeHandler.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"
#include "runtime/Stored.h"

class IInventoryManager;

struct LevelRushConfig {
    struct Reward {
        int LevelIndex = 0;  // how many entries of the map it lies behind the one where the rush began
        std::vector<ItemAmount> Items;
        static void Describe(auto& type) { type.Json("LevelIndex", &Reward::LevelIndex).Json("Items", &Reward::Items); }
    };
    bool FeatureEnabled = false;
    int LevelRequired = 0;  // for those that the backend plans
    // For rushes without the backend, which begin when the player reaches one of the trigger levels.
    int MaxPlayTimeDurationLocal = 0;  // seconds
    bool UseTriggerLevels = false;
    std::vector<int> TriggerLevels;
    std::vector<Reward> LevelRushRewards;  // the nearest first
    FeatureNotificationSettings NotificationSettings;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"LevelRushConfig"})
            .Json("Enabled", &LevelRushConfig::FeatureEnabled)
            .Json("LevelRequired", &LevelRushConfig::LevelRequired)
            .Json("MaxPlayTimeDuration", &LevelRushConfig::MaxPlayTimeDurationLocal);
        type.Json("UseTriggerLevels", &LevelRushConfig::UseTriggerLevels)
            .Json("TriggerLevels", &LevelRushConfig::TriggerLevels)
            .Json("Rewards", &LevelRushConfig::LevelRushRewards)
            .Json("FeatureNotificationSettings", &LevelRushConfig::NotificationSettings);
    }
};

struct LevelRushInstanceCustomData final : FeatureInstanceCustomData {
    int StartLevel = -1;  // the farthest open entry of the main map when the rush began
    int Progress = -1;    // how many more were opened in time
    int LatestRewardClaimed = -1;
    int EndLevel = -1;         // the farthest open entry when the time seemed to be over
    bool WasExplained = true;  // older games don't note it

    static void Describe(auto& type) {
        type.template Extends<FeatureInstanceCustomData>()
            .Json("sl", &LevelRushInstanceCustomData::StartLevel)
            .Json("rl", &LevelRushInstanceCustomData::Progress)
            .Json("lrc", &LevelRushInstanceCustomData::LatestRewardClaimed)
            .Json("el", &LevelRushInstanceCustomData::EndLevel)
            .Json("ex", &LevelRushInstanceCustomData::WasExplained);
    }
};

class LevelRush final : public FeatureTypeHandler<LevelRushInstanceCustomData, FeatureMetaData, FeatureTypeCustomData>,
                        public IFeatureNotifications {
public:
    struct Services {
        std::weak_ptr<IFeatureManager> features;
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<IInventoryManager> inventory;
        std::shared_ptr<IConfigurationManager> configuration;
        std::shared_ptr<IUserSettings> settings;
        std::shared_ptr<IAccount> account;  // may be null
    };
    explicit LevelRush(Services given)
        : FeatureTypeHandler(given.features), services(std::move(given)), config(services.configuration) {
        settingsSaved = services.settings->settingsSaved.Subscribe([this] { FollowProgress(); });
        if (!services.account) return;
        userChanged = services.account->userChanged.Subscribe(
            [this](const auto&) { Manager().RenewReminders(*this); });  // they say the player's name
    }

    Event<> PresentsChanged;

    bool IsEnabled() const { return config.Get()->FeatureEnabled; }
    bool IsRunning() const { return GetFeatureInstanceCustomData(); }  // until its last present is given

    bool ShouldActivate() const;  // whether one that the backend plans can begin
    // Whether the player's own one begins at this level.
    bool HasActivationTriggerForLevel(int unlockedLevelIndex) const;
    // The level that was just opened. If the player has closed the game before he was back on the map, it is the one
    // that is open now. Only one rush begins there on each device.
    int LevelToBeginAt(int unlockedLevelIndex) const;
    void Activate(bool isLocal);
    void FollowTime();  // called at each return to the map; once the time is over, further levels don't count
    void End();

    // ---- Its presents, by their place in the configuration
    std::vector<int> GetUnclaimedRewards() const;
    const LevelRushConfig::Reward* GetReward(int index) const;  // null beyond the last one
    std::string GetSkinNameForReward(int index) const;          // of the chest
    int GetLevelIndexFromRewardIndex(int index) const;          // -1 where there is none
    bool IsEarned(int index) const;
    bool CanBeEarned(int index) const;
    bool IsRewardOnNextLevelToComplete(int index) const;
    bool HasUnclaimedRewards() const;
    bool HasPlayerAnyProgress() const;
    bool IsKnown() const;       // whether the player has ever been told what a rush is, on any device
    bool WasExplained() const;  // whether he has been told of this one
    void NoteExplained();
    // Gives the next present that the player has earned, unless he has had it already. The last one ends the rush.
    std::optional<int> Claim();

    std::string_view FeatureType() const override { return "level-rush"; }
    bool IsMainMapFeature() const override { return true; }
    std::string EventId(const FeatureInstance& instance) const override;
    void GiveWhatWaits() override;
    std::optional<FeatureNotificationSettings> GetFeatureNotificationSettings() const override {
        return config.Get()->NotificationSettings;
    }
    std::string GetNotificationText(TimeSpan left, const FeatureInstance& instance) const override;

private:
    void FollowProgress();
    std::string PresentId(int index) const;
    int NextReward() const;
    LevelRushInstanceCustomData NewFeatureInstanceCustomData(const FeatureData&) override;
    void MergeFeatureInstanceStates(LevelRushInstanceCustomData& merged, const LevelRushInstanceCustomData& current,
                                    const LevelRushInstanceCustomData& cloud) override;
    void MergeFeatureTypeState(FeatureTypeCustomData&, const FeatureTypeCustomData&,
                               const FeatureTypeCustomData&) override {}

    struct LocalStart {
        int level = -1;
        static void Describe(auto& type) { type.Json("level", &LocalStart::level); }
    };

    Services services;
    Stored<LocalStart> lastLocalStart{"LevelRush", "LastLocalStart"};
    ConfigGetter<LevelRushConfig> config;
    Subscription userChanged, settingsSaved;
};
