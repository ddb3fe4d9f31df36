// Feats that are rewarded. Each is an asset in assets/Resources/Achievements, named like its id: it says which events
// of the game it counts, and how many are needed. The names also give the order, and are stored: a feat keeps its name.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "boot/GameEventManager.h"
#include "cloud/sync/UserSettings.h"
#include "engine/assets/Asset.h"
#include "inventory/InventoryItem.h"
#include "levels/PieceId.h"
#include "platform/ConfigProvider.h"
#include "platform/Configuration.h"
#include "runtime/ManagerWithMetaData.h"
#include "ui/UIAtlas.h"

class AchievementAsset : public Asset {
public:
    enum class ThresholdType : int {
        NumberOfEvents = 0,
        ValueAccumulatedInEvents = 1,
        ValueInSingleEvent = 2,      // at least
        ValueInSingleEventExact = 3  // no more and no less
    };
    static void Describe(Description<AchievementAsset>& type);

    std::string Id() const { return Name(); }
    std::string PlatformAchievementId() const { return Name(); }
    std::string FormattedTitle() const;
    std::string FormattedDescription() const;
    virtual bool AllowProgress(const GameEvent&) const { return true; }
    bool AddsUp() const {
        return thresholdType == ThresholdType::NumberOfEvents ||
               thresholdType == ThresholdType::ValueAccumulatedInEvents;
    }

    std::string titleKey = "<Title>", descriptionKey = "<Description>";  // {0} is the threshold
    int objective = 0;                                                   // a GameEventType
    int objectiveThreshold = 0;
    ThresholdType thresholdType = ThresholdType::NumberOfEvents;
    std::string tag;

    // On its medal.
    std::shared_ptr<UIAtlas> iconAtlas;
    std::string iconSpriteName;
};

// Counts only pieces of one kind, in any colour.
class AchievementAssetPiece final : public AchievementAsset {
public:
    static void Describe(Description<AchievementAssetPiece>& type);
    bool AllowProgress(const GameEvent& event) const override;
    PieceId pieceType;
};

struct AchievementReward {
    std::string ID;
    std::vector<ItemAmount> Rewards;

    static void Describe(auto& type) {
        type.Json("ID", &AchievementReward::ID).Json("Rewards", &AchievementReward::Rewards);
    }
};
struct AchievementsConfig {
    int LevelRequiredForNotification = 0;
    std::vector<AchievementReward> Rewards;

    const AchievementReward* GetReward(const std::string& id) const;  // null when there is none
    static void Describe(auto& type) {
        type.With(ConfigProvider{"AchievementsConfig"})
            .Json("LevelRequiredForNotification", &AchievementsConfig::LevelRequiredForNotification)
            .Json("Rewards", &AchievementsConfig::Rewards);
    }
};

class IAchievementsManager : public IManagerWithMetaData<std::string, AchievementAsset> {
public:
    Event<const AchievementAsset&> OnAchievementCompleted;

    virtual const std::vector<std::shared_ptr<AchievementAsset>>& GetAllAchievements() const = 0;
    virtual int GetAchievementProgress(const AchievementAsset& achievement) const = 0;  // at most its threshold
    virtual bool IsAchievementCompleted(const AchievementAsset& achievement) const = 0;
    virtual bool IsAchievementClaimed(const AchievementAsset& achievement) const = 0;
    virtual int GetTotalUnclaimedAchievements() const = 0;
    virtual int GetLevelRequiredForNotification() const = 0;

    virtual AchievementReward GetRewardForAchievement(const AchievementAsset& achievement) const = 0;
    virtual void ClaimAchievement(const AchievementAsset& achievement) = 0;  // the caller must give the reward

    // Clears only achievements that aren't completed. Doesn't save.
    virtual void ClearProgressForAchievementsWithTag(const std::string& tag) = 0;
    virtual void HandleGameEvent(const GameEvent& event) = 0;
};

class AchievementsManager final : public ManagerWithMetaData<IAchievementsManager> {
public:
    static constexpr std::string_view META_ASSET_FOLDER = "Achievements";

    struct PersistableState {
        std::map<std::string, int> Progressions;
        std::map<std::string, bool> Claimed;

        int GetProgress(const std::string& id) const;
        void SetProgress(const std::string& id, int progress) { Progressions[id] = progress; }
        void ClearProgress(const std::string& id) { Progressions.erase(id); }
        bool IsClaimed(const std::string& id) const;
        void SetClaimed(const std::string& id) { Claimed[id] = true; }

        void MergeFromOther(const PersistableState& other, const PersistableState*);
        static void Describe(auto& type) {
            type.With(PrivateSettings<PersistableState>("ac"));
            type.Json("prg", &PersistableState::Progressions).Json("cla", &PersistableState::Claimed);
        }
    };

    // Tells the player.
    class IAchievementsHelper {
    public:
        virtual ~IAchievementsHelper() = default;
        virtual Routine QueueNotificationView(std::shared_ptr<AchievementAsset> achievement) = 0;
    };

    AchievementsManager(IGameEventManager& gameEvents, std::shared_ptr<IAchievementsHelper> helper,
                        ConfigGetter<AchievementsConfig> config, std::shared_ptr<IUserSettings> settings);

    const std::vector<std::shared_ptr<AchievementAsset>>& GetAllAchievements() const override { return all; }
    int GetAchievementProgress(const AchievementAsset& achievement) const override;
    bool IsAchievementCompleted(const AchievementAsset& achievement) const override;
    bool IsAchievementClaimed(const AchievementAsset& achievement) const override;
    int GetTotalUnclaimedAchievements() const override;
    int GetLevelRequiredForNotification() const override { return config.Get()->LevelRequiredForNotification; }
    AchievementReward GetRewardForAchievement(const AchievementAsset& achievement) const override;
    void ClaimAchievement(const AchievementAsset& achievement) override;
    void ClearProgressForAchievementsWithTag(const std::string& tag) override;
    void HandleGameEvent(const GameEvent& event) override;

private:
    PersistableState& State() const { return settings->GetSettings<PersistableState>(); }
    void Count(const std::shared_ptr<AchievementAsset>& achievement, const GameEvent& event);

    std::vector<std::shared_ptr<AchievementAsset>> all;
    // For quick access, since a turn brings hundreds of events.
    std::map<int, std::vector<std::shared_ptr<AchievementAsset>>> byObjective;
    std::shared_ptr<IAchievementsHelper> helper;
    ConfigGetter<AchievementsConfig> config;
    std::shared_ptr<IUserSettings> settings;
    Subscription events;
};

// Shows one notice after the other.
class AchievementsHelper final : public AchievementsManager::IAchievementsHelper {
public:
    Routine QueueNotificationView(std::shared_ptr<AchievementAsset> achievement) override;

private:
    bool currentlyShowingNotification = false;
};
