#include "liveops/endless/EndlessChallenge.h"

#include <algorithm>
#include <limits>

#include "analytics/BasicEvent.h"
#include "base/Text.h"
#include "cloud/client/TournamentRecords.h"
#include "cloud/sync/CloudIdentity.h"
#include "liveops/endless/climb/Checkpoints.h"
#include "liveops/endless/climb/PlayFlow.h"
#include "liveops/endless/climb/Views.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/RunBehind.h"

namespace {

constexpr const char* endlessMap = "EndlessChallenge";

struct EndlessChallengePlayedEvent : BasicEvent {
    int rowReached = 0, leaderboardRowBest = 0, rowBest = 0, leaderboardRank = 0, checkpointsReached = 0;
    int cookieJarSmall = 0, cookieJarFillUp = 0, boosterRainbow = 0, boosterFinalPower = 0, coins = 0, extraMoves = 0;
    int missionPops = 0, movesTotal = 0, movesUsed = 0, secondsPlayed = 0, pregameBoosters = 0, ingameBoosters = 0;

    static void Describe(auto& type) {
        using Event = EndlessChallengePlayedEvent;
        constexpr int required = requiredParameter;
        type.With(AnalyticsEvent{"endlessChallengePlayed"}).template Extends<BasicEvent>();
        type.Parameter("RowReached", &Event::rowReached, required)
            .Parameter("LeaderboardRowBest", &Event::leaderboardRowBest, required)
            .Parameter("RowBest", &Event::rowBest, required)
            .Parameter("LeaderboardRank", &Event::leaderboardRank, required)
            .Parameter("CheckpointsReached", &Event::checkpointsReached, required);
        type.Parameter("CookieJarSmall", &Event::cookieJarSmall, required)
            .Parameter("CookieJarFillUp", &Event::cookieJarFillUp, required)
            .Parameter("BoosterRainbow", &Event::boosterRainbow, required)
            .Parameter("BoosterFinalPower", &Event::boosterFinalPower, required)
            .Parameter("Coins", &Event::coins, required)
            .Parameter("ExtraMoves", &Event::extraMoves, required);
        type.Parameter("MissionPops", &Event::missionPops, required)
            .Parameter("MovesTotal", &Event::movesTotal, required)
            .Parameter("MovesUsed", &Event::movesUsed, required)
            .Parameter("Levelsecondsplayed", &Event::secondsPlayed)
            .Parameter("PregameBoostersUsed", &Event::pregameBoosters)
            .Parameter("IngameBoostersUsed", &Event::ingameBoosters);
    }
};

// The row that the backend reports, limited to what an int can hold.
int RowsOf(const Json& score) {
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp<std::int64_t>(score["maxRows"].AsInteger().value_or(0), 0, most));
}

}  // namespace

// ---- Beginning and end

bool EndlessChallengeHandler::ShouldActivateEndlessChallenge() const {
    return config.Get()->IsActive &&
           services.progression->GetFarthestUnlockedLevelHumanNumber() >=
               config.Get()->LevelRequiredForEndlessChallenge &&
           CanActivateFeature();
}

void EndlessChallengeHandler::ActivateEndlessChallenge() {
    if (!CanActivateFeature()) return;
    ActivateFeature();
    FiberCtrl::Pool().Run(Join());
}

Routine EndlessChallengeHandler::TellOfEnd() {
    if (!ShouldDeactivateFeature()) co_return;
    co_yield UIViewManager::Instance().ShowView<EndlessChallengeEndPopupView>(HighestRow()).WaitForClose();
    End();
}
void EndlessChallengeHandler::End() {
    if (ShouldDeactivateFeature()) DeactivateFeature();
}

std::string EndlessChallengeHandler::GetTimeRemainingForEndlessChallengeAsString() const {
    return L::FormatSecondsAsColumnSeparated(SecondsLeft(), L::Get("Ended"));
}

std::string EndlessChallengeHandler::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    return Text::Fill(L::Get("You only have {0} hours left to play the endless challenge!"),
                      {fmt::format("{}", left.TotalHours())});
}

// ---- What is reached

int EndlessChallengeHandler::HighestRow() const {
    const auto* record = GetFeatureInstanceCustomData();
    return record ? record->HighestRow : 0;
}
int EndlessChallengeHandler::AllTimeHighestRow() const {
    const auto* record = GetFeatureTypeCustomData();
    return record ? record->AllTimeHighestRow : 0;
}

void EndlessChallengeHandler::TrySetHighestRow(int row) {
    bool isBetter = false;
    if (auto* record = GetFeatureInstanceCustomData(); record && row > record->HighestRow) {
        record->HighestRow = row;
        isBetter = true;
    }
    if (auto* record = GetFeatureTypeCustomData(); record && row > record->AllTimeHighestRow) {
        record->AllTimeHighestRow = row;
        isBetter = true;
    }
    if (isBetter) Manager().Save();
}

void EndlessChallengeHandler::MergeFeatureInstanceStates(EndlessChallengeInstanceCustomData& merged,
                                                         const EndlessChallengeInstanceCustomData& current,
                                                         const EndlessChallengeInstanceCustomData& cloud) {
    merged.HighestRow = std::max(current.HighestRow, cloud.HighestRow);
}
void EndlessChallengeHandler::MergeFeatureTypeState(EndlessChallengeCustomData& merged,
                                                    const EndlessChallengeCustomData& current,
                                                    const EndlessChallengeCustomData& cloud) {
    merged.AllTimeHighestRow = std::max(current.AllTimeHighestRow, cloud.AllTimeHighestRow);
}

// ---- A run

// The checkpoints of the settings, without mistakes: their rows must rise, and no reward may take anything away.
std::vector<EndlessChallengeCheckpointData> EndlessChallengeHandler::GetCheckPointsData() const {
    const auto metaData = GetFeatureInstanceMetaData();
    if (!metaData) return {};
    auto checkpoints = metaData->EndlessChallengeCheckpoints;
    std::ranges::stable_sort(checkpoints, {}, &EndlessChallengeCheckpointData::PositionAtRow);
    int last = 0;
    std::erase_if(checkpoints, [&](const auto& checkpoint) {
        return checkpoint.PositionAtRow <= std::exchange(last, std::max(last, checkpoint.PositionAtRow));
    });
    constexpr int mostBonuses = 99;
    for (auto& checkpoint : checkpoints) {
        std::erase_if(checkpoint.EndlessChallengeBonuses,
                      [](const auto& bonus) { return bonus.Amount < 1 || bonus.Amount > mostBonuses; });
        checkpoint.InventoryBonuses = ItemPackageExtensions::GetGifts(std::move(checkpoint.InventoryBonuses));
    }
    return checkpoints;
}

std::unique_ptr<GameBoard> EndlessChallengeHandler::MakeBoard(LevelSession& session) {
    if (!session.IsEndlessLevel()) return nullptr;
    run = std::make_shared<EndlessRun>();
    run->checkpoints = GetCheckPointsData();
    run->pregameBoosters = static_cast<int>(session.PregameBoosters.size());
    return std::make_unique<EndlessChallengeGameBoard>(session, shared_from_this(), services.inventory, run);
}

Routine EndlessChallengeHandler::StartFlow() {
    // The event may have ended while the player looked at its view.
    if (ShouldDeactivateFeature()) co_yield TellOfEnd();
    if (!IsEndlessChallengeActive() || services.maps->flowStack->Find<EndlessChallengePlayFlow>()) co_return;
    co_yield services.maps->flowStack->PushAndWait(
        std::make_shared<EndlessChallengePlayFlow>(shared_from_this(), LevelProxy(endlessMap, {0})));
}

void EndlessChallengeHandler::LogRun(const ILevelAttempt& attempt) const {
    const PlayedLevelResult& stats = attempt.Stats();
    EndlessChallengePlayedEvent event;
    event.rowReached = run->rows;
    event.leaderboardRowBest = HighestRow();
    event.rowBest = AllTimeHighestRow();
    event.checkpointsReached = run->checkpointsReached;
    event.cookieJarSmall = run->smallJars;
    event.cookieJarFillUp = run->fullJars;
    event.boosterRainbow = run->rainbows;
    event.boosterFinalPower = run->finalPowers;
    event.coins = run->coins;
    event.extraMoves = run->extraMoves;
    event.missionPops = run->goodMoves;
    event.movesTotal = stats.MovesUsed + stats.MovesLeftBeforeAftermath;
    event.movesUsed = stats.MovesUsed;
    event.secondsPlayed = static_cast<int>(attempt.SecondsPlayed());
    event.pregameBoosters = run->pregameBoosters;
    event.ingameBoosters = stats.IngameBoostersUsed;
    services.analytics->LogEvent(event);
}

// ---- The ranking

std::string EndlessChallengeHandler::FeatureId() const {
    const FeatureInstance instance = GetActivatedFeature();
    return instance ? instance->Id() : "";
}

Routine EndlessChallengeHandler::Join() {
    co_yield services.requests
        ->Make(CreateGenericTournamentJoinRequest,
               {.featureId = FeatureId(),
                .joinparams = JsonTable{{"level", services.progression->GetFarthestUnlockedLevelHumanNumber()}}},
               RequestPriority::Interactive)
        ->Execute();
}

// Fetches the ranking. If the player couldn't join it when the event began, he joins now.
Routine EndlessChallengeHandler::Refresh(EnumeratorResult<EndlessChallengeStandings> standings) {
    const std::string id = FeatureId();
    for (const bool isFirstTry : {true, false}) {
        const auto submit =
            services.requests->Make(CreateGenericTournamentSubmitRequest, {id, JsonTable{{"maxRows", HighestRow()}}},
                                    RequestPriority::Interactive);
        co_yield submit->Execute();
        standings.value.returnCode = submit->GetResponse().GetReturnCode();
        if (standings.value.returnCode != ReturnCode::NotFound || !isFirstTry) break;
        if (services.player->IsAway()) {  // his account may have a place
            standings.value.returnCode = ReturnCode::NoError;
            break;
        }
        co_yield Join();
    }
    if (standings.value.returnCode < 0) co_return;
    const auto status =
        services.requests->Make(CreateGenericTournamentStatusRequest, {id}, RequestPriority::Interactive);
    co_yield status->Execute();
    standings.value.returnCode = status->GetResponse().GetReturnCode();
    const auto& competitors = status->GetResponse().GetResult().competitors;
    if (!competitors) co_return;

    const CloudIdentity me = CloudIdentity::Of(*services.account);
    for (const auto& entry : competitors->entries) {
        EndlessChallengeParticipant participant{
            .userId = entry.id, .deviceId = entry.device, .rows = RowsOf(entry.score)};
        participant.isOwn = me.Owns(entry.id == entry.device ? "" : entry.id, entry.device);
        const auto user = std::ranges::find(competitors->users, entry.id, &BasicCloudUserDTO::id);
        if (user != competitors->users.end()) {
            participant.name = user->displayName;
            participant.externalId = user->externalId;
        }
        standings.value.all.push_back(std::move(participant));
    }
    std::ranges::stable_sort(standings.value.all, std::greater(),  // among equals, the player is first
                             [](const auto& participant) { return std::pair(participant.rows, participant.isOwn); });
}

Routine EndlessChallengeHandler::TryShowLeaderboard(bool isReminder, EnumeratorResult<bool> wantsToPlay) {
    if (ShouldDeactivateFeature()) {
        co_yield TellOfEnd();
        co_return;
    }
    if (!IsEndlessChallengeActive()) co_return;
    const EnumeratorResult<EndlessChallengeStandings> standings;
    co_yield RunBehind(isReminder ? nullptr : services.spinners->ShowSpinnerView(L::Get("Loading...")),
                       Refresh(standings));
    if (!IsEndlessChallengeActive() || (isReminder && standings.value.returnCode < 0)) co_return;
    const std::function<std::string()> timeLeft = [self = shared_from_this()] {
        return self->GetTimeRemainingForEndlessChallengeAsString();
    };
    const auto view = UIViewManager::Instance().ShowView<EndlessChallengeLeaderboardView>(
        standings.value, AllTimeHighestRow(), timeLeft);
    co_yield view.WaitForClose();
    wantsToPlay.value = view.ClosingNumber() == 1;
}
