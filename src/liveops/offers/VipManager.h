#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "inventory/InventoryItem.h"
#include "levels/IMainProgression.h"
#include "map/IVip.h"
#include "platform/Configuration.h"
#include "runtime/DateHelper.h"
#include "shop/IShopManager.h"

struct VipProgramConfigDailyReward {
    std::vector<ItemAmount> Rewards;
    static void Describe(auto& type) { type.Json("Rewards", &VipProgramConfigDailyReward::Rewards); }
};

struct VipProgramConfig {
    int LevelRequiredForVip = 0;  // the farthest level that the player must have reached; 0 offers it to nobody
    VipProgramConfigDailyReward StartReward;
    std::vector<VipProgramConfigDailyReward> DailyRewards;  // from the first again when there are fewer than days

    static void Describe(auto& type) {
        type.With(ConfigProvider{"VipProgramConfig"})
            .Json("LevelRequiredForVip", &VipProgramConfig::LevelRequiredForVip)
            .Json("StartReward", &VipProgramConfig::StartReward)
            .Json("DailyRewards", &VipProgramConfig::DailyRewards);
    }
};

// Days are those of DateHelper.
struct VipState {
    static constexpr int DAY_ID_NOT_DEFINED = -1;

    int StartDayId = DAY_ID_NOT_DEFINED;  // when it was bought; not defined for who is no VIP
    int LatestConsumedBonusDayId = DAY_ID_NOT_DEFINED;
    bool IsStartRewardPending = false;
    int Waiting = 0;  // subscriptions that were paid for meanwhile, and follow

    // What has changed on another device counts, unless this one is further: the later purchase, or else the later
    // gift. A subscription that has ended on one of them is over on both.
    void MergeFromOther(const VipState& newest, const VipState* last);
    void LeavePaid() { *this = {}; }
    bool operator==(const VipState&) const = default;

    static void Describe(auto& type) {
        type.With(PrivateSettings<VipState>("vi"))
            .Json("sdi", &VipState::StartDayId)
            .Json("lcrdi", &VipState::LatestConsumedBonusDayId)
            .Json("srp", &VipState::IsStartRewardPending)
            .Json("wa", &VipState::Waiting);
    }
};

// The farthest level up to which the player knows the news of the program.
struct VipNews {
    int Level = 0;

    void MergeFromOther(const VipNews& newest, const VipNews*) { Level = std::max(Level, newest.Level); }
    static void Describe(auto& type) { type.With(PrivateSettings<VipNews>("vn")).Json("lv", &VipNews::Level); }
};

// Whoever buys "ShopItemVip" gets a gift at once, and one for each of the next 30 days, which begin at the player's
// midnight. Those of days on which he doesn't play wait for him.
class VipManager final : public IVip {
public:
    static constexpr int TOTAL_SUBSCRIPTION_DAYS = 30;

    VipManager(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IConfigurationManager> configuration,
               std::shared_ptr<IMainProgression> progression, IShopManager& shop,
               std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());

    Event<bool> VipStateChanged;

    std::shared_ptr<const VipProgramConfig> Config() const { return config.Get(); }
    bool IsInUse() const { return UserIsVip() || Config()->LevelRequiredForVip > 0; }
    bool IsVipProgramUnlocked() const;

    // ---- The subscription
    bool UserIsVip() const override { return State().StartDayId != VipState::DAY_ID_NOT_DEFINED; }
    int GetDaysLeft() const;
    void UserBoughtVipSubscription();  // begins anew for who has one: gifts that still waited are gone
    void Reset();

    // ---- Its gifts
    bool IsBonusPending() const override;
    int GetNumberOfPendingBonuses() const;
    std::vector<ItemAmount> PendingBonus() const;
    std::map<std::string, std::vector<ItemAmount>> PendingPresents() const;  // the same, by their ids
    // Whoever calls it has just given them. The last one ends the subscription.
    void ConsumePendingBonus();
    int GetSecondsLeftUntilNextBonus() const;
    std::string GetSecondsLeftUntilNextBonusStr() const;  // "07:05:09", and from a day on with the days in front

    void ShowProgram() override;

    // ---- Its news, each for once
    bool IsUnlockNews() const;
    bool IsReminderDue() const;  // on some levels, for who has no subscription
    void NewsWereTold();

private:
    VipState& State() const;
    int Today() const { return DateHelper::GetDayIdFromDate(clock->UtcNow().ToLocal()); }
    int GetNextBonusDayId() const { return State().LatestConsumedBonusDayId + 1; }
    int GetBonusId(int dayId) const;  // how many daily gifts there have been until then
    void Save();

    std::shared_ptr<IUserSettings> settings;
    ConfigGetter<VipProgramConfig> config;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IVantrelDateTime> clock;
    Subscription bought, synced;
};
