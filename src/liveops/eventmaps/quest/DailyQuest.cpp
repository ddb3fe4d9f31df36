#include "liveops/eventmaps/DailyQuest.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "inventory/IInventoryManager.h"
#include "levels/LevelDatabaseCollection.h"

namespace {

constexpr std::string_view dateFormat = "MM/dd/yyyy HH:mm";

// The earliest date for what is missing or damaged.
DateTime Read(const std::optional<std::string>& date) {
    return date ? DateTime::Parse(*date, dateFormat, DateTime::Kind::Local).value_or(DateTime()) : DateTime();
}
std::string Write(DateTime date) { return date.Format(dateFormat); }

DateTime MidnightAfter(DateTime time, int days) {
    return DateHelper::GetLocalTimeFromDayId(DateHelper::GetDayIdFromDate(time) + days);
}

}  // namespace

// ---- What is stored

void DailyQuest::PersistableState::Describe(Description<PersistableState>& type) {
    type.With(PrivateSettings<PersistableState>("dq"))
        .Json("npr", &PersistableState::Pending)
        .Json("sds", &PersistableState::ChallengeStartDateString)
        .Json("qte", &PersistableState::QuestTimerEndDateString)
        .Json("qce", &PersistableState::QuestCooldownEndDateString)
        .Json("cq", &PersistableState::CompletedQuests)
        .Json("mq", &PersistableState::MissedQuestCount)
        .Json("mql", &PersistableState::MissedQuests)
        .Json("scd", &PersistableState::SkippedCooldowns)
        .Json("mdq", &PersistableState::MaxDailyQuests)
        .Json("no", &PersistableState::Challenge)
        .Json("ghs", &PersistableState::GiveHeadStart);
    type.Json("lcq", &PersistableState::LastCompletedQuestDayId)
        .Json("cqn", &PersistableState::CompletedQuestNumber)
        .Json("sd", &PersistableState::StartDayId)
        .Json("lst", &PersistableState::LastNumberOfUnavailableQuests)
        .Json("pr", &PersistableState::OldPendingReward);
}

void DailyQuest::PersistableState::Reset(int length, DateTime now) {
    const bool givesHeadStart = GiveHeadStart;
    const int number = Challenge + 1;
    *this = {};
    GiveHeadStart = givesHeadStart;
    Challenge = number;
    MaxDailyQuests = length;
    ChallengeStartDateString = Write(now);
    QuestTimerEndDateString = Write(MidnightAfter(now, 1));
}

bool DailyQuest::PersistableState::IsNoQuestLeft(int length) const {
    return static_cast<int>(CompletedQuests.size()) >= length - MissedQuestCount;
}

// When the device's clock was set back, the number of days is negative, and the challenge goes on.
bool DailyQuest::PersistableState::HasChallengeExpired(int length, DateTime now) const {
    return (now - Read(ChallengeStartDateString)).TotalDays() >= length || IsNoQuestLeft(length);
}

bool DailyQuest::PersistableState::UpdateStructureToLatestVersionIfNeeded() {
    if (StartDayId == 0) return false;
    if (OldPendingReward) Pending = PendingReward{CompletedQuestNumber, false};
    ChallengeStartDateString = Write(DateHelper::GetLocalTimeFromDayId(StartDayId));
    QuestTimerEndDateString = Write(MidnightAfter(DateTime::Now(), 1));
    MissedQuestCount = LastNumberOfUnavailableQuests;
    MaxDailyQuests = 24;
    CompletedQuests.assign(static_cast<std::size_t>(std::clamp(CompletedQuestNumber, 0, MaxDailyQuests)),
                           {.DateString = Write(DateHelper::DefaultTime())});
    LastCompletedQuestDayId = CompletedQuestNumber = StartDayId = LastNumberOfUnavailableQuests = 0;
    OldPendingReward = false;
    return true;
}

void DailyQuest::PersistableState::MergeFromOther(const PersistableState& other, const PersistableState* last) {
    PersistableState newest = other;
    newest.UpdateStructureToLatestVersionIfNeeded();
    if (last && newest == *last) return;
    const auto hasBegunAnew = [last](const PersistableState& state) {
        return last && state.ChallengeStartDateString != last->ChallengeStartDateString;
    };
    const auto progress = [](const PersistableState& state) {
        return state.CompletedQuests.size() + state.Pending.has_value();
    };
    const auto hasExpired = [now = DateTime::Now()](const PersistableState& state) {
        return state.HasChallengeExpired(state.MaxDailyQuests, now);
    };
    const auto isOtherAhead = [&] {
        if (last && *this == *last) return true;  // only the other device has changed something
        if (hasBegunAnew(newest) != hasBegunAnew(*this)) return hasBegunAnew(newest);
        return !hasExpired(newest) && (hasExpired(*this) || progress(newest) > progress(*this));
    };
    if (isOtherAhead()) std::swap(*this, newest);
    // The inventory gives each present of a challenge once, by the challenge's number. If the state that wins has fewer
    // quests than the other one, some of its presents were given already. A new number lets the player have them again.
    Challenge = std::max(Challenge, newest.Challenge + (progress(newest) > progress(*this)));
}

// ---- The quests of the challenge

DailyQuest::DailyQuest(Services given)
    : friends(given.settings, given.account, given.inventory),
      services(std::move(given)),
      config(services.configuration) {
    LevelDatabaseCollection::Instance().RegisterLevelDatabaseListener("Daily");
    if (State().UpdateStructureToLatestVersionIfNeeded()) services.settings->SaveLocalSettings();
    bought = services.shop->ShopItemBought.Subscribe([this](const ShopItem& item) {
        if (item.Type == ShopItemIdentifier::SkipWaitDailyQuest.Text()) SkipCooldown();
        if (item.Type == ShopItemIdentifier::SkipPlayDailyQuest.Text()) SkipCurrentQuest();
    });
}

int DailyQuest::LongestChallenge() const {
    const auto levels = LevelDatabaseCollection::Instance().GetLevelDatabase("Daily");
    return std::min(levels ? levels->NumberOfAvailableLevels() : 0, static_cast<int>(Config()->Quests.size()));
}

int DailyQuest::Length() const {
    return IsChallengeRunning() ? std::min(State().MaxDailyQuests, LongestChallenge()) : LongestChallenge();
}

bool DailyQuest::IsChallengeAvailable() const {
    return Config()->InUse && LongestChallenge() > 0 &&
           services.progression->GetFarthestUnlockedLevelHumanNumber() >= Config()->LevelRequiredForDailyQuests;
}

DailyQuest::QuestState DailyQuest::GetQuestState(int index) const {
    return index < CurrentQuestIndex()                   ? QuestState::Completed
           : index < Length() - State().MissedQuestCount ? QuestState::Incomplete
                                                         : QuestState::Missed;
}

std::optional<DailyQuestInfo> DailyQuest::GetQuestInfo(int index) const {
    const auto configured = Config();
    if (index < 0 || index >= std::ssize(configured->Quests)) return {};
    DailyQuestInfo quest = configured->Quests[static_cast<std::size_t>(index)];
    if (!services.hasTournaments) std::erase_if(quest.Rewards, TicketRank);
    return quest;
}

int DailyQuest::TicketRank(const ItemAmount& reward) {
    const InventoryItem& item = reward.ItemId;
    return item == InventoryItem::TicketGold     ? 3
           : item == InventoryItem::TicketSilver ? 2
           : item == InventoryItem::TicketBronze ? 1
                                                 : 0;
}

// ---- Its times

DateTime DailyQuest::Midnight(int daysFromToday) const { return MidnightAfter(Now(), daysFromToday); }

int DailyQuest::DaysLeftInChallenge() const {
    if (!IsChallengeRunning()) return 0;
    const double passed = (Now() - Read(State().ChallengeStartDateString)).TotalDays();
    return std::max(Length() - static_cast<int>(std::clamp(passed, 0.0, 1e6)), 0);
}

// A quest ends at the end of tomorrow at the latest. A later end comes from a clock that was set back since.
DateTime DailyQuest::CurrentQuestExpiryEnd() const {
    return std::min(Read(State().QuestTimerEndDateString), Midnight(2));
}

// The pause always lasts until midnight. Any other end comes from a clock that was set back since, and doesn't count.
bool DailyQuest::HasQuestCooldown() const {
    return State().QuestCooldownEndDateString && Read(State().QuestCooldownEndDateString) == Midnight(1);
}

std::string DailyQuest::SecondsUntil(DateTime time) const {
    const int seconds =
        static_cast<int>(std::clamp((time.ToUtc() - services.clock->UtcNow()).TotalSeconds(), 0.0, 1e9));
    return fmt::format("{}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}
std::string DailyQuest::GetSecondsLeftInCooldownStr() const { return SecondsUntil(Midnight(1)); }
// The time until the current quest ends. If it has ended, or there is none, the next quest comes at midnight.
std::string DailyQuest::GetSecondsLeftTillQuestExpiredStr() const {
    return SecondsUntil(CurrentQuestExpiryEnd() > Now() ? CurrentQuestExpiryEnd() : Midnight(1));
}

// ---- What becomes of them

void DailyQuest::StartChallenge(bool withHeadStart) {
    if (IsChallengeRunning() || !IsChallengeAvailable()) return;
    State().GiveHeadStart = withHeadStart && Config()->HeadStartAmountInDays > 0;
    Reset();
}

// Who has won today waits for the first quest as for any other.
void DailyQuest::Reset() {
    const auto pause = HasQuestCooldown() ? State().QuestCooldownEndDateString : std::nullopt;
    State().Reset(LongestChallenge(), pause ? Midnight(1) : Now());
    State().QuestCooldownEndDateString = pause;
    services.settings->SaveLocalSettings();
    ChallengeReset.Raise();
}

bool DailyQuest::DoDaysCount() const {
    return (!services.features || services.features->IsDeviceTimeRight()) &&
           (!services.player || services.player->IsUpToDate());
}

bool DailyQuest::StartAnewIfExpired() {
    if (!IsChallengeAvailable() || HasPendingReward()) return false;
    if (!(DoDaysCount() ? State().HasChallengeExpired(Length(), Now()) : State().IsNoQuestLeft(Length()))) return false;
    Reset();
    return true;
}

void DailyQuest::SetCooldownAfterQuest() {
    DateTime end = Midnight(2);
    // The clock may be behind, and all days until it is right again would count as missed. So each quest brings a day.
    if (!DoDaysCount()) end = std::max(end, Read(State().QuestTimerEndDateString) + TimeSpan::FromDays(1));
    State().QuestTimerEndDateString = Write(end);
    State().QuestCooldownEndDateString = Write(Midnight(1));
    services.settings->SaveLocalSettings();
}

void DailyQuest::SubmitCurrentDailyQuestCompletion(int questIndex) {
    if (HasPendingReward() || questIndex != CurrentQuestIndex()) return;
    State().Pending = PendingReward{questIndex, false};
    SetCooldownAfterQuest();
    services.settings->SyncUserSettings();
    QuestCompleted.Raise();
}

// Both skips also take back one missed quest.
void DailyQuest::SkipCurrentQuest() {
    if (HasPendingReward()) return;
    State().Pending = PendingReward{CurrentQuestIndex(), true};
    State().MissedQuestCount = std::max(State().MissedQuestCount - 1, 0);
    SetCooldownAfterQuest();
    QuestCompleted.Raise();
}

void DailyQuest::SkipCooldown() {
    State().SkippedCooldowns.push_back(Write(Now()));
    State().QuestCooldownEndDateString.reset();
    State().QuestTimerEndDateString = Write(Midnight(1));
    State().MissedQuestCount = std::max(State().MissedQuestCount - 1, 0);
    services.settings->SaveLocalSettings();
}

std::optional<int> DailyQuest::ConsumePendingReward() {
    auto& state = State();
    if (!state.Pending) return {};
    const auto [quest, isSkipped] = *std::exchange(state.Pending, std::nullopt);
    state.CompletedQuests.push_back({.DateString = Write(Now()), .Skipped = isSkipped, .IsCompleted = true});
    services.settings->GetSettings<PublicState>().CompletedQuestNumber = CurrentQuestIndex();
    // The list may have become shorter since he won.
    if (const auto info = GetQuestInfo(std::min(quest, static_cast<int>(Config()->Quests.size()) - 1))) {
        services.inventory->AddPresent(fmt::format("daily-quest/{}/{}", state.Challenge, quest),
                                       ItemPackageExtensions::GetGifts(info->Rewards), info->Title);
    }
    services.settings->SaveLocalSettings();
    return quest;
}

bool DailyQuest::IsHeadStartPending() const {
    return State().GiveHeadStart && CurrentQuestIndex() < std::min(Config()->HeadStartAmountInDays, Length());
}

std::optional<int> DailyQuest::ConsumeHeadStart() {
    if (!IsHeadStartPending()) return {};
    State().Pending = PendingReward{CurrentQuestIndex(), true};
    State().GiveHeadStart = CurrentQuestIndex() + 1 < std::min(Config()->HeadStartAmountInDays, Length());
    return ConsumePendingReward();
}

int DailyQuest::RecordMissedQuests() {
    auto& state = State();
    const double days = (Now() - Read(state.QuestTimerEndDateString)).TotalDays();
    if (days <= 0 || !DoDaysCount()) return 0;
    const int missed = static_cast<int>(std::ceil(std::min(days, static_cast<double>(Length()))));
    state.MissedQuestCount += missed;
    state.MissedQuests.insert(state.MissedQuests.end(), static_cast<std::size_t>(missed), {.DateString = Write(Now())});
    state.QuestTimerEndDateString = Write(Midnight(1));
    state.QuestCooldownEndDateString.reset();
    services.settings->SaveLocalSettings();
    return missed;
}
