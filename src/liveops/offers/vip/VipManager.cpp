#include "liveops/offers/VipManager.h"

#include <algorithm>
#include <tuple>

#include "boot/BuilderOf.h"
#include "liveops/offers/VipSystemBuilder.h"
#include "liveops/offers/vip/VipViews.h"
#include "ui/UIViewManager.h"

// ---- Two devices

void VipState::MergeFromOther(const VipState& newest, const VipState* last) {
    if (last && newest == *last) return;
    const bool wasVip = last && last->StartDayId != DAY_ID_NOT_DEFINED;
    const auto hasEnded = [&](const VipState& one, const VipState& other) {
        return wasVip && one.StartDayId == DAY_ID_NOT_DEFINED && other.StartDayId == last->StartDayId;
    };
    const auto progress = [](const VipState& state) {
        return std::tuple(state.StartDayId, state.LatestConsumedBonusDayId, !state.IsStartRewardPending);
    };
    if (hasEnded(newest, *this) || (!hasEnded(*this, newest) && progress(newest) > progress(*this))) *this = newest;
}

// ---- The subscription

VipManager::VipManager(std::shared_ptr<IUserSettings> settings, std::shared_ptr<IConfigurationManager> configuration,
                       std::shared_ptr<IMainProgression> progression, IShopManager& shop,
                       std::shared_ptr<IVantrelDateTime> clock)
    : settings(std::move(settings)),
      config(std::move(configuration)),
      progression(std::move(progression)),
      clock(std::move(clock)) {
    // Also when it is paid later, or after a restart.
    bought = shop.ShopItemBought.Subscribe([this](const ShopItem& item) {
        if (item.Type == ShopItemIdentifier::Vip.Text()) UserBoughtVipSubscription();
    });
    // What friends see comes from the other device as it was there, whatever became of the subscription.
    synced = this->settings->settingsSynced.Subscribe([this] {
        if (this->settings->GetSettings<PublicUserSettings>().userIsVip != UserIsVip()) Save();
    });
}

// Bought, or fetched, by a clock that was ahead: as many gifts as before are left, and the next one comes tomorrow. Who
// has only travelled west is a day ahead at most.
VipState& VipManager::State() const {
    VipState& state = settings->GetSettings<VipState>();
    const int ahead = state.LatestConsumedBonusDayId - Today();
    if (ahead > 1 && PutRight(state.LatestConsumedBonusDayId, Today())) {
        state.StartDayId -= ahead;
        settings->SaveLocalSettings();
    }
    return state;
}

bool VipManager::IsVipProgramUnlocked() const {
    return IsInUse() && progression->GetFarthestUnlockedLevelHumanNumber() >= Config()->LevelRequiredForVip;
}

int VipManager::GetDaysLeft() const {
    const VipState& state = State();
    return std::clamp(state.StartDayId + TOTAL_SUBSCRIPTION_DAYS - state.LatestConsumedBonusDayId, 0,
                      TOTAL_SUBSCRIPTION_DAYS);
}

void VipManager::UserBoughtVipSubscription() {
    if (UserIsVip())
        ++State().Waiting;
    else
        State() = {.StartDayId = Today(), .LatestConsumedBonusDayId = Today(), .IsStartRewardPending = true};
    Save();
    settings->SyncUserSettings();
    VipStateChanged.Raise(true);
}

void VipManager::Reset() {
    State() = {};
    Save();
}

void VipManager::Save() {
    settings->GetSettings<PublicUserSettings>().userIsVip = UserIsVip();
    settings->SaveLocalSettings();
}

// ---- Its gifts

int VipManager::GetBonusId(int dayId) const {
    return std::clamp(dayId - State().StartDayId, 0, TOTAL_SUBSCRIPTION_DAYS);
}

bool VipManager::IsBonusPending() const {
    return UserIsVip() && (State().IsStartRewardPending || Today() >= GetNextBonusDayId());
}

int VipManager::GetNumberOfPendingBonuses() const {
    if (!IsBonusPending()) return 0;
    return GetBonusId(Today()) + (State().IsStartRewardPending ? 1 : 0) - GetBonusId(State().LatestConsumedBonusDayId);
}

std::vector<ItemAmount> VipManager::PendingBonus() const {
    std::vector<ItemAmount> bonus;
    for (const auto& [id, items] : PendingPresents()) bonus.insert(bonus.end(), items.begin(), items.end());
    return bonus;
}

std::map<std::string, std::vector<ItemAmount>> VipManager::PendingPresents() const {
    std::map<std::string, std::vector<ItemAmount>> presents;
    if (!IsBonusPending()) return presents;
    const auto add = [&](int day, std::vector<ItemAmount> items) {
        std::erase_if(items, [](const ItemAmount& item) { return item.Amount < 1; });  // nothing may be taken
        if (!items.empty()) presents[fmt::format("vip/{}/{:02}", State().StartDayId, day)] = std::move(items);
    };
    const auto rewards = Config();
    if (State().IsStartRewardPending) add(0, rewards->StartReward.Rewards);
    if (rewards->DailyRewards.empty()) return presents;
    for (int i = GetBonusId(State().LatestConsumedBonusDayId); i < GetBonusId(Today()); ++i)
        add(i + 1, rewards->DailyRewards[static_cast<std::size_t>(i) % rewards->DailyRewards.size()].Rewards);
    return presents;
}

void VipManager::ConsumePendingBonus() {
    State().LatestConsumedBonusDayId = Today();
    State().IsStartRewardPending = false;
    bool hasEnded = GetDaysLeft() < 1;
    if (hasEnded) {
        const int waiting = State().Waiting;
        State() = {};
        if (waiting > 0) UserBoughtVipSubscription(), State().Waiting = waiting - 1, hasEnded = false;
    }
    Save();
    if (hasEnded) VipStateChanged.Raise(false);
    BonusClaimed.Raise();
}

int VipManager::GetSecondsLeftUntilNextBonus() const {
    const DateTime midnight = DateHelper::GetLocalTimeFromDayId(GetNextBonusDayId());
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

// Whoever bought it once more would lose the presents that still wait.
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

// It is closed: only what lies in `unused` would offer it.
VipSystem VipSystemBuilder::Build() {
    const auto& [settings, configuration, progression, shop] = needed;
    return {std::make_shared<VipManager>(settings, configuration, progression, *shop)};
}
template BuilderInfo BuilderOf<VipSystemBuilder>();
