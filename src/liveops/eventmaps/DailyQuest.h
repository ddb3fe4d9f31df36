#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cloud/sync/PresentPlayer.h"
#include "inventory/RewardRecords.h"
#include "levels/IMainProgression.h"
#include "liveops/eventmaps/DailyQuestFriends.h"
#include "liveops/features/IFeatureManager.h"
#include "map/IDailyQuest.h"
#include "platform/Configuration.h"
#include "runtime/DateHelper.h"
#include "shop/IShopManager.h"

struct DailyQuestInfo {
    std::string Title;  // below its present on the map, and in reports of what it gave
    std::vector<ItemAmount> Rewards;

    static void Describe(auto& type) {
        type.Json("Title", &DailyQuestInfo::Title).Json("Rewards", &DailyQuestInfo::Rewards);
    }
};

struct DailyQuestConfig {
    bool InUse = false;
    int LevelRequiredForDailyQuests = 0;  // the number of the farthest level that the player must have unlocked
    std::vector<DailyQuestInfo> Quests;  // of one challenge, one a day; each plays the level of its number in Daily.xml
    int DaysToEndNotification = 0;
    int HeadStartAmountInDays = 0;  // how many quests are given to a player who has just unlocked them

    static void Describe(auto& type) {
        type.With(ConfigProvider{"DailyQuestConfig"})
            .Json("InUse", &DailyQuestConfig::InUse)
            .Json("LevelRequiredForDailyQuests", &DailyQuestConfig::LevelRequiredForDailyQuests);
        type.Json("DailyQuests", &DailyQuestConfig::Quests)
            .Json("DaysToEndNotification", &DailyQuestConfig::DaysToEndNotification)
            .Json("HeadStartAmountInDays", &DailyQuestConfig::HeadStartAmountInDays);
    }
};

// One level a day, and a present for each. A row of them is a challenge; the next one begins when it is over. Days are
// the player's own: they change at his midnight. Each day without a victory costs him a quest at the end of the row.
class DailyQuest final : public IDailyQuest {
public:
    enum class QuestState { Completed, Incomplete, Missed };

    struct QuestStateInfo {
        std::string DateString;
        bool Skipped = false, IsCompleted = false;

        bool operator==(const QuestStateInfo&) const = default;
        static void Describe(auto& type) {
            type.Json("cd", &QuestStateInfo::DateString)
                .Json("s", &QuestStateInfo::Skipped)
                .Json("ic", &QuestStateInfo::IsCompleted);
        }
    };

    // All dates are in local time, to the minute.
    struct PersistableState {
        // The present of the current quest, which counts as completed once the player has fetched it.
        std::optional<PendingReward> Pending;
        std::optional<std::string> ChallengeStartDateString, QuestTimerEndDateString, QuestCooldownEndDateString;
        std::vector<QuestStateInfo> CompletedQuests;
        int MissedQuestCount = 0;
        std::vector<QuestStateInfo> MissedQuests;  // this and the next one are only a record of what happened
        std::vector<std::string> SkippedCooldowns;
        int MaxDailyQuests = 0;  // the length of the challenge as it began
        int Challenge = 0;       // its number: the next one has the same on all devices, whenever each begins it
        bool GiveHeadStart = false;

        // Stored by older versions of the game. `StartDayId` is 0 in records of this version.
        int LastCompletedQuestDayId = 0, CompletedQuestNumber = 0, StartDayId = 0, LastNumberOfUnavailableQuests = 0;
        bool OldPendingReward = false;

        bool UpdateStructureToLatestVersionIfNeeded();  // true if the record came from an older version
        void Reset(int length, DateTime now);
        bool IsNoQuestLeft(int length) const;
        bool HasChallengeExpired(int length, DateTime now) const;
        // Takes the state of the device that has changed since both were the same. If both have changed, the one that
        // came farther wins.
        void MergeFromOther(const PersistableState& newest, const PersistableState* last);
        bool operator==(const PersistableState&) const = default;
        static void Describe(Description<PersistableState>& type);
    };

    using PublicState = DailyQuestFriends::PublicState;

    struct Services {
        std::shared_ptr<IUserSettings> settings;
        std::shared_ptr<IConfigurationManager> configuration;
        std::shared_ptr<IMainProgression> progression;
        std::shared_ptr<IInventoryManager> inventory;
        std::shared_ptr<IShopManager> shop;
        std::shared_ptr<IAccount> account;          // these may be null
        std::shared_ptr<IFeatureManager> features;  // used for its clock
        std::shared_ptr<PresentPlayer> player;
        std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>();
        bool hasTournaments = true;  // without them, tickets are of no use
    };
    explicit DailyQuest(Services services);

    std::shared_ptr<const DailyQuestConfig> Config() const { return config.Get(); }
    bool IsChallengeAvailable() const override;
    bool IsChallengeRunning() const { return State().ChallengeStartDateString.has_value(); }
    bool WantsAttention() const { return IsChallengeAvailable() && (HasPendingReward() || !HasQuestCooldown()); }

    // ---- The quests of the challenge
    int Length() const;
    int CurrentQuestIndex() const { return static_cast<int>(State().CompletedQuests.size()); }
    LevelProxy CurrentQuestLevel() const { return {"Daily", {CurrentQuestIndex()}}; }
    int FurthestAvailableQuestIndex() const { return Length() - State().MissedQuestCount - 1; }
    QuestState GetQuestState(int index) const;
    std::optional<DailyQuestInfo> GetQuestInfo(int index) const;  // nothing outside of the configured ones
    static int TicketRank(const ItemAmount& reward);              // 3 for gold; 0 for what is no tournament's ticket

    // ---- Its times
    int DaysLeftInChallenge() const override;
    int DaysToEndNotification() const override { return Config()->DaysToEndNotification; }
    DateTime CurrentQuestExpiryEnd() const override;
    bool HasQuestCooldown() const;
    std::string GetSecondsLeftInCooldownStr() const;  // "5:32:10"
    std::string GetSecondsLeftTillQuestExpiredStr() const;

    // ---- What becomes of them. Each function stores all changes at once; the map shows them later.
    void StartChallenge(bool withHeadStart = false);  // unless one was begun
    // Called when the level was won. Its present waits on the map, unless another device has completed the quest
    // already.
    void SubmitCurrentDailyQuestCompletion(int questIndex);
    bool HasPendingReward() const { return State().Pending.has_value(); }
    // The quest whose present the player has got now.
    std::optional<int> ConsumePendingReward();
    // New players get the presents of the first quests without playing. ConsumeHeadStart gives the next one, and
    // returns its number.
    bool IsHeadStartPending() const;
    std::optional<int> ConsumeHeadStart();
    bool StartAnewIfExpired();
    int RecordMissedQuests();  // how many since the last time

    DailyQuestFriends friends;

private:
    // Whether days that have passed count as missed. They don't while the device's clock may be wrong, or while the
    // player may have used them on another device.
    bool DoDaysCount() const;
    PersistableState& State() const { return services.settings->GetSettings<PersistableState>(); }
    DateTime Now() const { return services.clock->UtcNow().ToLocal(); }
    DateTime Midnight(int daysFromToday) const;
    std::string SecondsUntil(DateTime time) const;
    void Reset();
    void SetCooldownAfterQuest();
    void SkipCooldown();
    void SkipCurrentQuest();
    int LongestChallenge() const;  // limited by the levels and the configuration

    Services services;
    ConfigGetter<DailyQuestConfig> config;
    Subscription bought;
};
