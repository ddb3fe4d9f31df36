#include "liveops/offers/VipManager.h"

#include <algorithm>
#include <utility>

#include "boot/BuilderOf.h"
#include "liveops/offers/VipSystemBuilder.h"
#include "liveops/offers/vip/VipViews.h"
#include "ui/UIViewManager.h"

// ---- The subscription

VipManager::VipManager(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IConfigurationManager> configuration,
                       std::shared_ptr<IMainProgression> progression, std::shared_ptr<IInventoryManager> inventory,
                       IShopManager& shop, std::shared_ptr<IVantrelDateTime> clock)
    : settings(std::move(settings)),
      config(std::move(configuration)),
      progression(std::move(progression)),
      inventory(std::move(inventory)),
      clock(std::move(clock)) {
    // This event is also raised for payments that arrive late or after a restart.
    bought = shop.ShopItemBought.Subscribe([this](const ShopItem& item) {
        if (item.Type == ShopItemIdentifier::Vip.Text()) UserBoughtVipSubscription();
    });
    // The public settings come from the other device unchanged, so friends might see a wrong state. This corrects it.
    synced = this->settings->settingsSynced.Subscribe([this] {
        if (this->settings->GetSettings<PublicUserSettings>().userIsVip != UserIsVip()) Save();
    });
}

// If a gift was bought or fetched by a clock that was ahead, the next one comes tomorrow. After a journey to the west
// the date is a day ahead at most.
VipState& VipManager::State() const {
    VipState& state = settings->GetSettings<VipState>();
    if (state.LatestConsumedBonusDayId > Today() + 1 && PutRight(state.LatestConsumedBonusDayId, Today()))
        settings->SaveLocalSettings();
    return state;
}

bool VipManager::IsVipProgramUnlocked() const {
    return IsInUse() && progression->GetFarthestUnlockedLevelHumanNumber() >= Config()->LevelRequiredForVip;
}

int VipManager::GetDaysLeft() const {
    const int left = GiftsLeft();
    return left - left / (TOTAL_SUBSCRIPTION_DAYS + 1);  // each subscription has one gift more than days
}

void VipManager::UserBoughtVipSubscription() {
    if (!UserIsVip()) State().LatestConsumedBonusDayId = Today() - 1;  // its first gift comes at once
    // The empty transaction id tells the inventory that this was paid for.
    inventory->Add({{gift, TOTAL_SUBSCRIPTION_DAYS + 1}}, ShopItemIdentifier::Vip.Text(), {}, "");
    Save();
    settings->SyncUserSettings();
}

void VipManager::Save() {
    settings->GetSettings<PublicUserSettings>().userIsVip = UserIsVip();
    settings->SaveLocalSettings();
}

// ---- Its gifts

int VipManager::GetNumberOfPendingBonuses() const {
    return std::clamp(Today() - State().LatestConsumedBonusDayId, 0, GiftsLeft());
}

std::vector<ItemAmount> VipManager::NextGift() const {
    const auto rewards = Config();
    const int day = TOTAL_SUBSCRIPTION_DAYS - (GiftsLeft() - 1) % (TOTAL_SUBSCRIPTION_DAYS + 1);
    std::vector<ItemAmount> items;
    if (day == 0)
        items = rewards->StartReward.Rewards;
    else if (!rewards->DailyRewards.empty())
        items = rewards->DailyRewards[static_cast<std::size_t>(day - 1) % rewards->DailyRewards.size()].Rewards;
    return ItemPackageExtensions::GetGifts(std::move(items));
}

// Everything happens in one step, so that each gift is given once, whenever the game is closed. Days without a gift in
// the configuration are used up, too.
std::vector<ItemAmount> VipManager::GivePendingBonus() {
    std::vector<ItemAmount> given;
    const int pending = GetNumberOfPendingBonuses();
    State().LatestConsumedBonusDayId = Today();
    for (int i = 0; i < pending; ++i) {
        std::vector<ItemAmount> items = NextGift();
        const std::size_t count = items.size();
        items.push_back({gift, -1});
        // An older version of the game loses the count, and a new device begins with what that has left.
        while (!inventory->AddPresent(fmt::format("vip/{}", State().GiftsGiven++), items, "VipBonus")) {
        }
        given.insert(given.end(), items.begin(), items.begin() + static_cast<std::ptrdiff_t>(count));
    }
    Save();
    BonusClaimed.Raise();
    return given;
}

int VipManager::GetSecondsLeftUntilNextBonus() const {
    const DateTime midnight = DateHelper::GetLocalTimeFromDayId(State().LatestConsumedBonusDayId + 1);
    return static_cast<int>((midnight.ToUtc() - clock->UtcNow()).TotalSeconds());
}

std::string VipManager::GetSecondsLeftUntilNextBonusStr() const {
    const int seconds = std::max(GetSecondsLeftUntilNextBonus(), 0), days = seconds / 86400;
    const std::string time = fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    return days > 0 ? fmt::format("{:02}:{}", days, time) : time;
}

void VipManager::ShowProgram() {
    if (UserIsVip())
        UIViewManager::Instance().ShowView<VipProgramSubscriberView>();
    else
        UIViewManager::Instance().ShowView<VipProgramNotSubscriberView>();
}

// ---- Its news

bool VipManager::IsUnlockNews() const {
    const int unlockedAt = Config()->LevelRequiredForVip;
    return unlockedAt > 0 && settings->GetSettings<VipNews>().Level < unlockedAt &&
           progression->GetFarthestUnlockedLevelHumanNumber() >= unlockedAt;
}

bool VipManager::IsReminderDue() const {
    constexpr int first = 70, interval = 50;
    const int level = progression->GetFarthestUnlockedLevelHumanNumber();
    return !UserIsVip() && !IsUnlockNews() && level >= first &&
           settings->GetSettings<VipNews>().Level < level - (level - first) % interval;
}

void VipManager::NewsWereTold() {
    settings->GetSettings<VipNews>().Level = progression->GetFarthestUnlockedLevelHumanNumber();
    settings->SaveLocalSettings();
}

// The program is closed to players for now. Only the popups in `unused` would offer it.
VipSystem VipSystemBuilder::Build() {
    const auto& [settings, configuration, progression, inventory, shop] = needed;
    return {std::make_shared<VipManager>(settings, configuration, progression, inventory, *shop)};
}
template BuilderInfo BuilderOf<VipSystemBuilder>();
