#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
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
    // Begins again at the first when there are fewer rewards than days.
    std::vector<VipProgramConfigDailyReward> DailyRewards;

    static void Describe(auto& type) {
        type.With(ConfigProvider{"VipProgramConfig"})
            .Json("LevelRequiredForVip", &VipProgramConfig::LevelRequiredForVip)
            .Json("StartReward", &VipProgramConfig::StartReward)
            .Json("DailyRewards", &VipProgramConfig::DailyRewards);
    }
};

// Days are those of DateHelper. The gifts that are left lie in the inventory, so each subscription counts, wherever it
// was bought, and each gift once, wherever it was fetched.
struct VipState {
    int LatestConsumedBonusDayId = -1;
    int GiftsGiven = 0;  // of all subscriptions so far

    // A new subscription may set the day back.
    void MergeFromOther(const VipState& newest, const VipState* last) {
        if (last && LatestConsumedBonusDayId == last->LatestConsumedBonusDayId)
            LatestConsumedBonusDayId = newest.LatestConsumedBonusDayId;
        else if (!last || newest.LatestConsumedBonusDayId != last->LatestConsumedBonusDayId)
            LatestConsumedBonusDayId = std::max(LatestConsumedBonusDayId, newest.LatestConsumedBonusDayId);
        GiftsGiven = std::max(GiftsGiven, newest.GiftsGiven);
    }
    static void Describe(auto& type) {
        type.With(PrivateSettings<VipState>("vi"))
            .Json("lcrdi", &VipState::LatestConsumedBonusDayId)
            .Json("gg", &VipState::GiftsGiven);
    }
};

// The farthest level at which the player has heard news of the program.
struct VipNews {
    int Level = 0;

    void MergeFromOther(const VipNews& newest, const VipNews*) { Level = std::max(Level, newest.Level); }
    static void Describe(auto& type) { type.With(PrivateSettings<VipNews>("vn")).Json("lv", &VipNews::Level); }
};

// Whoever buys "ShopItemVip" gets a gift at once, and one for each of the next 30 days, which begin at the player's
// midnight. Those of days on which he doesn't play wait for him, and a second subscription for the end of the first.
class VipManager final : public IVip {
public:
    static constexpr int TOTAL_SUBSCRIPTION_DAYS = 30;
    static inline const InventoryItem gift{"VipGift"};

    VipManager(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IConfigurationManager> configuration,
               std::shared_ptr<IMainProgression> progression, std::shared_ptr<IInventoryManager> inventory,
               IShopManager& shop, std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());

    std::shared_ptr<const VipProgramConfig> Config() const { return config.Get(); }
    bool IsInUse() const { return UserIsVip() || Config()->LevelRequiredForVip > 0; }
    bool IsVipProgramUnlocked() const;

    // ---- The subscription
    bool UserIsVip() const override { return GiftsLeft() > 0; }
    int GetDaysLeft() const;
    void UserBoughtVipSubscription();

    // ---- Its gifts
    bool IsBonusPending() const override { return GetNumberOfPendingBonuses() > 0; }
    int GetNumberOfPendingBonuses() const;
    std::vector<ItemAmount> GivePendingBonus();  // the last one ends the subscription
    int GetSecondsLeftUntilNextBonus() const;
    std::string GetSecondsLeftUntilNextBonusStr() const;  // "07:05:09", and from a day on with the days in front

    void ShowProgram() override;

    // ---- Its news, each for once
    bool IsUnlockNews() const;
    bool IsReminderDue() const;  // at certain levels, for players without a subscription
    void NewsWereTold();

private:
    VipState& State() const;
    int Today() const { return DateHelper::GetDayIdFromDate(clock->UtcNow().ToLocal()); }
    int GiftsLeft() const { return inventory->GetAmount(gift); }
    std::vector<ItemAmount> NextGift() const;
    void Save();

    std::shared_ptr<IUserSettings> settings;
    ConfigGetter<VipProgramConfig> config;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<IVantrelDateTime> clock;
    Subscription bought, synced;
};
