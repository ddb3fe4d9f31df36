#include "liveops/tournaments/ranked/Tournament.h"

#include <algorithm>
#include <limits>

#include "analytics/BasicEvent.h"
#include "base/Text.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "levels/LevelDatabaseCollection.h"
#include "platform/L.h"
#include "ui/Dialogs.h"
#include "ui/RunBehind.h"

namespace {

struct TournamentCompletedEvent : BasicEvent {
    int tournamentPeriod = 0, tournamentPlacement = 0;
    std::string tournamentRank;

    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"tournamentCompleted"});
        type.Parameter("TournamentPeriod", &TournamentCompletedEvent::tournamentPeriod)
            .Parameter("TournamentPlacement", &TournamentCompletedEvent::tournamentPlacement)
            .Parameter("TournamentRank", &TournamentCompletedEvent::tournamentRank);
    }
};

InventoryItem TicketOf(TournamentRank rank) {
    switch (rank) {
        case TournamentRank::Bronze:
            return InventoryItem::TicketBronze;
        case TournamentRank::Silver:
            return InventoryItem::TicketSilver;
        case TournamentRank::Gold:
            return InventoryItem::TicketGold;
        default:
            return InventoryItem::None;
    }
}

std::string FormatTime(double seconds) {
    const int whole = std::max(0, static_cast<int>(seconds));
    return fmt::format("{:02}:{:02}:{:02}", whole / 3600, whole / 60 % 60, whole % 60);
}

}  // namespace

Tournament::Tournament(TournamentServices given)
    : services(std::move(given)),
      regeneration(services.timeTracker, services.inventory, services.configuration, InventoryItem::TournamentLife,
                   "TournamentLastKnownMaxLives", [this] {
                       return RegeneratingItemService::Rules{Config()->LifeRegenerationMaxCount,
                                                             Config()->LifeRegenerationTime};
                   }) {
    subscriptions.push_back(services.cloud->seatTaken.Subscribe([this] {
        const TournamentRank rank = Cloud().Rank();
        services.inventory->AddPresent("seat/" + Cloud().TournamentId(), {{TicketOf(rank), -1}},
                                       fmt::format("JoinTournament{}", NameOf(rank)));
    }));
    subscriptions.push_back(services.cloud->stateUpdated.Subscribe([this] {
        if (!Cloud().IsJoined()) return;
        if (services.remind) services.remind({});
        reminderPeriod.reset();
    }));
    subscriptions.push_back(services.lives->livesFilled.Subscribe(
        [this](const std::optional<std::string>& cause) { regeneration.Fill(cause); }));
    subscriptions.push_back(services.lives->unlimitedLivesChanged.Subscribe([this] {
        if (services.lives->HasUnlimitedLives()) regeneration.Fill({});
    }));
    // When the player's maximum of lives is raised for a while, that of the tournament is raised, too.
    subscriptions.push_back(services.lives->maxLivesChanged.Subscribe([this](const MaxLivesChangedInfo& info) {
        regeneration.RaiseMaximum(info.RestoredDefault ? 0 : info.NewCount);
        if (!info.RestoredDefault) regeneration.Fill({});
    }));
}

// ---- Lives

bool Tournament::CanPlay() const { return services.lives->HasUnlimitedLives() || Lives() > 0; }

int Tournament::Lives() const { return services.inventory->GetAmount(InventoryItem::TournamentLife); }

bool Tournament::HasAllLives() const {
    return services.lives->HasUnlimitedLives() || Lives() >= LifeRegenerationMaxCount();
}

void Tournament::UseLife() {
    if (!services.lives->HasUnlimitedLives()) services.inventory->Consume(InventoryItem::TournamentLife, 1, {});
}

// ---- Tickets and ranks

int Tournament::GetTicketsForRank(TournamentRank rank) const {
    return rank == TournamentRank::None ? 0 : services.inventory->GetAmount(TicketOf(rank));
}

int Tournament::LevelNrRequiredForTournament(TournamentRank rank) const {
    const auto config = Config();
    switch (rank) {
        case TournamentRank::Bronze:
            return config->LevelNrRequiredForTournament;
        case TournamentRank::Silver:
            return config->LevelNrRequiredForSilverTournament;
        case TournamentRank::Gold:
            return config->LevelNrRequiredForGoldTournament;
        default:
            return std::numeric_limits<int>::max();
    }
}

bool Tournament::IsTournamentRankUnlocked(TournamentRank rank) const {
    return services.progression->GetFarthestUnlockedLevelHumanNumber() >= LevelNrRequiredForTournament(rank);
}

TournamentRank Tournament::GetHighestAvailableTournament() const {
    constexpr TournamentRank ranks[] = {TournamentRank::Gold, TournamentRank::Silver, TournamentRank::Bronze};
    for (const int neededTickets : {1, 0}) {
        for (const TournamentRank rank : ranks) {
            if (IsTournamentRankUnlocked(rank) && GetTicketsForRank(rank) >= neededTickets) return rank;
        }
    }
    return TournamentRank::Bronze;
}

void Tournament::Announce(int bronzeTickets) {
    if (State().unlocked > 0) return;
    State().unlocked = 1;  // stored when the inventory saves the tickets
    services.inventory->AddPresent("tournaments", {{InventoryItem::TicketBronze, bronzeTickets}},
                                   "tournamentsUnlocked");
}

// ---- Levels and places

int Tournament::LevelSet(int sets) const {
    const TournamentRank rank = std::max(Cloud().Rank(), TournamentRank::Bronze);
    return sets > 0 ? (static_cast<int>(rank) - static_cast<int>(TournamentRank::Bronze)) % sets : 0;
}

// The backend keeps the results. So a new tournament begins without any, and other devices know them, too.
std::optional<LevelAccomplishment> Tournament::Result(int level) const {
    const int points = Cloud().GetMyScore(level);
    if (points <= 0) return std::nullopt;
    LevelAccomplishment result;
    result.Points = points;
    if (const auto database = LevelDatabaseCollection::Instance().GetLevelDatabase("Tournament"))
        result.Stars = database->GetLevel(level).NumberOfStarsFromPoints(points);
    return result;
}

int Tournament::GetHighestUnlockedLevel() const {
    int level = 0;
    while (level < levels - 1 && Cloud().GetMyScore(level) > 0) ++level;
    return level;
}

const CloudScore* Tournament::FindNextPlayerToBeat() const {
    const auto& scores = Cloud().SortedOverallScores();
    const int own = Cloud().GetMyOverallScore();
    const auto behind =
        std::ranges::partition_point(scores, [own](const CloudScore& other) { return other.score > own; });
    return behind == scores.begin() ? nullptr : &*std::prev(behind);
}

std::optional<int> Tournament::TakeLeave() {
    const TournamentRank rank = Cloud().Rank();
    const int position = Cloud().GetMyPosition(), period = Cloud().PeriodId();
    const bool isGivenHere = !Cloud().WasClaimedElsewhere();
    Cloud().Forget();
    if (!isGivenHere) return std::nullopt;
    services.analytics->LogEvent(TournamentCompletedEvent{{}, period, position, std::string(NameOf(rank))});
    services.gameEvents->Emit(GameEventType::TournamentEnded, *this, static_cast<int>(rank));
    return Config()->GetPrizeTier(rank, position);
}

// ---- Times

std::string Tournament::GetTimeRemainingForTournamentAsString() const {
    const double seconds = Cloud().IsActive() ? Cloud().SecondsUntilEnd() : 0;
    const int days = static_cast<int>(seconds / 86400);
    if (days == 1) return L::Get("1 day");
    return days > 1 ? Text::Fill(L::Get("{0} days"), {std::to_string(days)}) : FormatTime(seconds);
}

std::string Tournament::GetTimeRemainingForNextTournamentAsString() const {
    return FormatTime(Cloud().IsOpen() || !Cloud().IsValid() ? 0 : Cloud().SecondsUntilEnd());
}

std::string Tournament::GetStatus() const {
    if (!IsTournamentRankUnlocked(TournamentRank::Bronze))
        return Text::Fill(L::Get("Unlocks at level {0}"),
                          {std::to_string(LevelNrRequiredForTournament(TournamentRank::Bronze))});
    if (Cloud().IsActive()) return Text::Fill(L::Get("Ends in: {0}"), {GetTimeRemainingForTournamentAsString()});
    return Cloud().IsResultReady() && !Cloud().WasClaimedElsewhere() ? L::Get("Claim Reward!") : "";
}

void Tournament::RemindWhenJoinable() {
    if (services.remind) services.remind(Cloud().UtcEndTime());
    reminderPeriod = Cloud().PeriodId();
}

// ---- What happens one after the other

Routine Tournament::StartFlow(std::shared_ptr<IFlowProvider> screens, EnumeratorResult<bool> didSucceed) {
    co_yield UpdateStatusOrShowDialog(didSucceed);
    if (!didSucceed) co_return;
    if (Cloud().IsJoined() && Cloud().HasEnded()) {
        co_yield EndFlow(screens, didSucceed);
        if (didSucceed) co_yield UpdateStatusOrShowDialog(didSucceed);
        if (!didSucceed) co_return;
    }
    if (Cloud().IsJoined()) co_return;
    co_yield screens->JoinNewTournament();
    didSucceed.value = Cloud().IsJoined();
}

Routine Tournament::AskWhetherToTryAgain(EnumeratorResult<bool> triesAgain) {
    const UIViewState question = DialogViewProvider().ShowMessageBox(
        L::Get("Tournament"), L::Get("Could not get tournament data. Try again or come back later"),
        L::Get("Try again"), L::Get("Quit"));
    co_yield question.WaitForClose();
    triesAgain.value = question.ClosingNumber() == 0;
}

Routine Tournament::UpdateStatusOrShowDialog(EnumeratorResult<bool> didSucceed) {
    const EnumeratorResult<bool> triesAgain;
    do {
        const EnumeratorResult<int> returnCode;
        if (Cloud().HasKeptScore())
            co_yield RunBehind(DialogViewProvider().ShowSpinnerView(L::Get("Submitting Score..")),
                               Cloud().SubmitKeptScore(returnCode));
        if (returnCode >= 0 && !Cloud().IsJoined())
            co_yield RunBehind(DialogViewProvider().ShowSpinnerView(L::Get("Loading Tournament..")),
                               Cloud().UpdateStatus(returnCode));
        didSucceed.value = returnCode >= 0 && Cloud().IsValid();
        if (didSucceed) co_return;
        co_yield AskWhetherToTryAgain(triesAgain);
    } while (triesAgain);
}

Routine Tournament::EndFlow(std::shared_ptr<IFlowProvider> screens, EnumeratorResult<bool> didSucceed) {
    while (!Cloud().IsResultReady()) {
        co_yield RunBehind(DialogViewProvider().ShowSpinnerView(L::Get("Ending Tournament")), Cloud().Update());
        if (!Cloud().IsJoined()) co_return;  // the backend doesn't know this tournament any more
        if (Cloud().IsResultReady()) break;
        if (!Cloud().HasEnded()) {
            co_yield DialogViewProvider()
                .ShowMessageBox(L::Get("Unexpected Time Travelling"),
                                L::Get("Sorry, it looks like the time has jumped and the tournament had not actually "
                                       "ended!"),
                                L::Get("Ok"), {})
                .WaitForClose();
            co_return;
        }
        co_yield AskWhetherToTryAgain(didSucceed);
        if (!didSucceed) co_return;
    }
    co_yield screens->ShowTournamentEnded();
    if (!Cloud().IsResultReady()) co_return;  // the player is signed in no more
    const TournamentRank rank = Cloud().Rank();
    if (const auto prizeTier = TakeLeave())
        co_yield screens->ShowReward(rank, *prizeTier);
    else
        co_yield DialogViewProvider()
            .ShowMessageBox(L::Get("Sorry"), L::Get("You have already claimed the reward on another device."),
                            L::Get("OK"), {})
            .WaitForClose();
}

// ---- Joining

Routine Tournament::TryJoin(TournamentRank rank, std::function<Routine()> showTicketShop,
                            EnumeratorResult<bool> didJoin) {
    didJoin.value = false;
    if (GetTicketsForRank(rank) < 1) co_yield showTicketShop();
    if (GetTicketsForRank(rank) < 1) co_return;
    const EnumeratorResult<int> returnCode;
    co_yield RunBehind(DialogViewProvider().ShowSpinnerView(L::Get("Joining Tournament")),
                       Cloud().Join(rank, returnCode));
    didJoin.value = returnCode >= 0 && Cloud().IsJoined();
    if (didJoin) co_return;
    co_yield DialogViewProvider()
        .ShowMessageBox(L::Get("Unable to join"),
                        L::Get("It was not possible to join the tournament right now. Please try again later."),
                        L::Get("Ok"), {})
        .WaitForClose();
}
