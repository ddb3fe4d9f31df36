#include <algorithm>

#include "analytics/BasicEvent.h"
#include "base/Text.h"
#include "liveops/ContestPrize.h"
#include "liveops/leveldash/LevelDash.h"
#include "platform/L.h"

namespace {

struct LevelDashStarted : BasicEvent {
    int startingLevel = 0;
    std::string featureInstanceId, bucketId;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"levelDashStarted"});
        type.Parameter("startingLevel", &LevelDashStarted::startingLevel, requiredParameter)
            .Parameter("featureInstanceId", &LevelDashStarted::featureInstanceId, requiredParameter)
            .Parameter("bucketId", &LevelDashStarted::bucketId, requiredParameter);
    }
};
struct LevelDashEnded : BasicEvent {
    int startingLevel = 0;
    std::string featureInstanceId, bucketId;
    int endingLevel = 0;
    static void Describe(auto& type) {
        type.template Extends<BasicEvent>().With(AnalyticsEvent{"levelDashEnded"});
        type.Parameter("startingLevel", &LevelDashEnded::startingLevel, requiredParameter)
            .Parameter("featureInstanceId", &LevelDashEnded::featureInstanceId, requiredParameter)
            .Parameter("bucketId", &LevelDashEnded::bucketId, requiredParameter)
            .Parameter("endingLevel", &LevelDashEnded::endingLevel, requiredParameter);
    }
};

// Whether the backend no longer knows the race, or not this player in it. Asking again doesn't help then.
bool IsGone(int returnCode) { return returnCode == ReturnCode::NotFound; }

// Whether the answer says that all is well, and nothing else.
bool IsEmpty(const CloudResponse<LevelDashResult>& response) {
    const LevelDashResult& told = response.GetResult();
    return response.WasSuccessful() && !told.competitors && told.rewardStatus == RewardStatusEnum::TournamentActive;
}

}  // namespace

const LevelDashConfig::Reward* LevelDashConfig::GetReward(int rank) const {
    const auto found = std::ranges::find(Rewards, rank, &Reward::Rank);
    return rank < 1 || found == Rewards.end() ? nullptr : &*found;
}

// ---- How the player stands to it

LevelDashManager::LevelDashManager(Services given)
    : FeatureTypeHandler(given.features),
      progression(std::move(given.progression)),
      requests(std::move(given.requests)),
      account(std::move(given.account)),
      player(std::move(given.player)),
      analytics(std::move(given.analytics)),
      config(std::move(given.configuration)),
      prizes("LevelDash", std::move(given.inventory), player) {
    // This event comes before the level's own result is stored.
    levelCompleted = given.gameEvents->onGameEvent.Subscribe([this](const GameEvent& event) {
        if (event.type != GameEventType::MainLevelCompletedFirstTime || !IsActive()) return;
        submitting->Start(SubmitAndRefresh(event.value, RequestPriority::Default, {}));
    });
    scheduleUpdated = Manager().OnFeatureListUpdated.Subscribe([this] {
        if (ShouldStart()) FadeToBlack();
    });
    userChanged = account->userChanged.Subscribe([this](const auto&) {
        standings.Set({});
        Changed.Raise();
        if (submitting->IsTerminated()) submitting->Start(RefreshStandings({}));  // the next player has rivals, too
    });
}

bool LevelDashManager::Runs(const std::string& featureId) const {
    const FeatureInstance instance = GetActivatedFeature();
    return instance && instance->Id() == featureId;
}

bool LevelDashManager::CanPresentStartView() const {
    const auto* data = Config()->FeatureEnabled && !ShouldEnd() ? GetFeatureInstanceCustomData() : nullptr;
    return data && data->StartLevel < 1 && Runs(data->JoinedInstanceId);
}

bool LevelDashManager::HasPresentedStartView() const {
    const auto* data = GetFeatureInstanceCustomData();
    return data && data->StartLevel > 0;
}

bool LevelDashManager::HasFinalStandings() const {
    const auto* data = ShouldEnd() ? GetFeatureInstanceCustomData() : nullptr;
    return data && data->HasReceivedFinalStatus && !player->IsBeingReplaced();
}

int LevelDashManager::GetStartLevel() const {
    const auto* data = GetFeatureInstanceCustomData();
    if (!data) return -1;
    return data->JoinedLevel > 0 ? data->JoinedLevel : data->StartLevel;
}

std::string LevelDashManager::GetTimeRemainingAsString() const {
    return L::FormatSecondsAsColumnSeparated(std::max(0, SecondsLeft()), L::Get("Ended"));
}

// ---- From its beginning to its end

bool LevelDashManager::ShouldStart() const {
    const auto settings = Config();
    const int farthest = progression->GetFarthestCompletedLevelHumanNumber();
    return settings->FeatureEnabled && farthest >= std::max(settings->LevelRequired, 1) &&
           progression->MaxAvailableLevelHumanNumber() - farthest >= settings->MinimumRequiredLevels &&
           CanActivateFeature();
}

void LevelDashManager::FadeToBlack() {
    if (updating->IsTerminated()) updating->Start(Update());
}

Routine LevelDashManager::Update() {
    co_yield AskForPrevious();
    if (ShouldStart()) {
        if (const auto feature = Manager().GetAvailableFeature(*this)) co_yield Join(*feature);
        co_return;
    }
    const FeatureInstance instance = GetActivatedFeature();
    if (!instance || !Config()->FeatureEnabled) co_return;
    const std::string id = instance->Id();
    if (!ShouldEnd() && !Runs(GetFeatureInstanceCustomData()->JoinedInstanceId)) {
        // When two devices were merged, the player lost his place in the race.
        co_yield Join(instance->GetFeatureData());
    } else if (!HasFinalStandings()) {
        const bool isOver = ShouldEnd();
        // The end may have been put off since the last standings came.
        if (!isOver && std::exchange(GetFeatureInstanceCustomData()->HasReceivedFinalStatus, false)) Manager().Save();
        const EnumeratorResult<int> code;
        const bool isHeard = standings->Entry.maxLevel >= progression->GetFarthestCompletedLevelHumanNumber();
        co_yield isOver || isHeard ? RefreshStandings(code) : SubmitAndRefresh(0, RequestPriority::Default, code);
        if (!isOver || (code.value < 0 && !IsGone(code.value)) || !Runs(id)) co_return;
        GetFeatureInstanceCustomData()->HasReceivedFinalStatus = true;
        Manager().Save();
    }
}

Routine LevelDashManager::Join(FeatureData feature) {
    const int level = progression->GetFarthestCompletedLevelHumanNumber();
    const auto request = requests->Make(CreateLevelDashJoinRequest, {feature.Id, level}, RequestPriority::Default);
    co_yield request->Execute();
    if (!request->GetResponse().WasSuccessful()) co_return;
    if (!Runs(feature.Id) && (!ShouldStart() || !Manager().ActivateFeature(*this, feature))) co_return;
    auto* data = GetFeatureInstanceCustomData();
    data->JoinedInstanceId = feature.Id;
    if (data->JoinedLevel < 1) data->JoinedLevel = level;
    Manager().Save();
    Keep(request->GetResponse().GetResult());
}

void LevelDashManager::StartFeature() {
    auto* data = GetFeatureInstanceCustomData();
    if (!data) return;
    data->StartLevel = std::max(data->JoinedLevel, 1);
    Manager().Save();
    LevelDashStarted event;
    event.startingLevel = data->StartLevel;
    event.featureInstanceId = GetActivatedFeature()->Id();
    event.bucketId = std::to_string(standings->Entry.tournamentId);
    analytics->LogEvent(event);
    Changed.Raise();
}

void LevelDashManager::EndFeature() {
    LevelDashEnded event;
    event.startingLevel = GetStartLevel();
    event.featureInstanceId = GetActivatedFeature()->Id();
    event.bucketId = std::to_string(standings->Entry.tournamentId);
    event.endingLevel = progression->GetFarthestCompletedLevelHumanNumber();
    DeactivateFeature();
    standings.Set({});
    analytics->LogEvent(event);
    Changed.Raise();
}

LevelDashResults LevelDashManager::EndWithoutPrize() {
    LevelDashResults results{.returnCode = ReturnCode::NoError,
                             .standings = *standings,
                             .startLevel = GetStartLevel(),
                             .rank = standings->GetMyRank()};
    EndFeature();
    return results;
}

// ---- What the backend is asked

void LevelDashManager::Keep(const LevelDashResult& answer) {
    standings.Set(standings->With(answer, CloudIdentity::Of(*account)));
    Changed.Raise();
}

Routine LevelDashManager::RefreshStandings(EnumeratorResult<int> code) {
    const FeatureInstance instance = GetActivatedFeature();
    if (!instance) co_return;
    const std::string id = instance->Id();
    const auto request = requests->Make(CreateLevelDashStatusRequest, {id}, RequestPriority::Interactive);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    code.value = IsEmpty(response) ? ReturnCode::UnexpectedError : response.GetReturnCode();
    if (code.value >= 0 && Runs(id)) Keep(response.GetResult());
}

Routine LevelDashManager::SubmitAndRefresh(int level, RequestPriority priority, EnumeratorResult<int> code) {
    const FeatureInstance instance = GetActivatedFeature();
    if (!instance) co_return;
    const int farthest = std::max(level, progression->GetFarthestCompletedLevelHumanNumber());
    const auto request = requests->Make(CreateLevelDashSubmitScoreRequest, {instance->Id(), farthest}, priority);
    co_yield request->Execute();
    code.value = request->GetResponse().GetReturnCode();
    if (code.value == ReturnCode::NotLatestVersion) {  // the schedule has a newer version
        const auto isUpdated = std::make_shared<bool>(true);
        Manager().UpdateFeatureLists([isUpdated](const std::string& error) { *isUpdated = error.empty(); });
        co_yield Manager().WaitForFeatureListUpdate();
        code.value = *isUpdated ? ReturnCode::NoError : ReturnCode::ClientConnectionError;
    }
    if (IsGone(code.value)) {  // the player has begun on another device
        code.value = ReturnCode::NoError;
        if (!player->IsAway()) co_yield Join(instance->GetFeatureData());  // otherwise his account may have a place
    }
    if (code.value >= 0) co_yield RefreshStandings(code);
}

// Asks for the prize, and gives it in the step in which this routine ends.
Routine LevelDashManager::AskForPrize(std::string featureId, EnumeratorResult<LevelDashResults> results) {
    const EnumeratorResult<ClaimOutcome> outcome;
    co_yield prizes.Claim(
        featureId, [=, this](EnumeratorResult<ClaimAnswer> answer) { return AskBackend(featureId, results, answer); },
        outcome);
    if (outcome.value == ClaimOutcome::IsHis)
        results.value.status = RewardStatusEnum::Presented;
    else
        results.value.rewards.clear();
}

Routine LevelDashManager::AskBackend(std::string featureId, EnumeratorResult<LevelDashResults> results,
                                     EnumeratorResult<ClaimAnswer> answer) {
    const auto request = requests->Make(CreateLevelDashRewardStatusRequest, {featureId}, RequestPriority::Interactive);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    const LevelDashResult& told = response.GetResult();
    const LevelDashStandings known = Runs(featureId) ? *standings : LevelDashStandings(),
                             ended = known.With(told, CloudIdentity::Of(*account));
    const bool isGiven = told.rewardStatus > RewardStatusEnum::TournamentActive;
    const bool isPrizeKnown = told.competitors || known.GetMyRank() > 0;
    if (IsEmpty(response) || (isGiven && !isPrizeKnown)) co_return;  // it counts as lost
    answer.value.kind = ReadPrizeAnswer(response, told.rewardStatus);
    if (answer.value.kind == ClaimAnswer::Nothing && player->IsAway()) answer.value.kind = ClaimAnswer::Refused;
    results.value.returnCode = response.GetReturnCode();
    if (IsGone(results.value.returnCode)) {
        results.value.returnCode = ReturnCode::NoError;
        results.value.status = RewardStatusEnum::NoValidEntry;
    }
    if (!response.WasSuccessful()) co_return;
    results.value.status = told.rewardStatus;
    results.value.standings = ended;
    results.value.rank = ended.GetMyRank();
    const auto* reward = Config()->GetReward(results.value.rank);
    if (!reward) co_return;
    results.value.rewards = ItemPackageExtensions::GetGifts(reward->Items);
    answer.value.items = results.value.rewards;
    answer.value.cause = "LevelDash";
}

Routine LevelDashManager::AskForResults(EnumeratorResult<LevelDashResults> results) {
    const FeatureInstance instance = GetActivatedFeature();
    if (!instance) co_return;
    const std::string id = instance->Id();
    results.value.startLevel = GetStartLevel();
    co_yield AskForPrize(id, results);
    if (results.value.returnCode < 0) co_return;
    const RewardStatusEnum status = results.value.status;
    const bool isSettled = status == RewardStatusEnum::Presented || status == RewardStatusEnum::PreviouslyPresented ||
                           status == RewardStatusEnum::NoValidEntry;
    if (!isSettled || !Runs(id)) co_return;
    // His account may have a prize. It waits until he has signed in again.
    if (status == RewardStatusEnum::NoValidEntry && player->IsAway()) EndPreviousInstanceOfFeature(instance);
    EndFeature();
}

// ---- One that made room for another

void LevelDashManager::EndPreviousInstanceOfFeature(const FeatureInstance& instance) {
    const auto& data = instance->GetCustomInstanceData<LevelDashInstanceCustomData>();
    if (data.JoinedInstanceId.empty()) return;
    previous->All.push_back({.Player = player->Mark(), .FeatureId = instance->Id()});
    previous.Save();
}

LevelDashManager::PreviousRace* LevelDashManager::FindPrevious(bool isPaid) {
    const auto found = std::ranges::find_if(previous->All, [&](const PreviousRace& race) {
        return player->Owns(race.Player) && (race.Rank > 0) == isPaid;
    });
    return found == previous->All.end() ? nullptr : &*found;
}
void LevelDashManager::Forget(const PreviousRace& race) {
    previous->All.erase(previous->All.begin() + (&race - previous->All.data()));
    previous.Save();
}

Routine LevelDashManager::AskForPrevious() {
    // Another device may have ended a race whose prize this one has asked for without getting an answer.
    for (const std::string& id : prizes.Open()) {
        const auto isListed = [&](const PreviousRace& race) {
            return race.FeatureId == id && player->Owns(race.Player);
        };
        if (!Runs(id) && std::ranges::none_of(previous->All, isListed))
            previous->All.push_back({.Player = player->Mark(), .FeatureId = id});
    }
    const PreviousRace* const asked = FindPrevious(false);
    if (!asked || player->IsAway()) co_return;
    const std::string id = asked->FeatureId;
    const EnumeratorResult<LevelDashResults> results;
    co_yield AskForPrize(id, results);
    PreviousRace* const race = FindPrevious(false);
    if (results.value.returnCode < 0 || !race || race->FeatureId != id) co_return;
    // The race isn't over yet, so the game asks again later.
    if (results.value.status == RewardStatusEnum::TournamentActive) co_return;
    if (results.value.rewards.empty()) {
        Forget(*race);
    } else {
        race->Rank = results.value.rank;
        previous.Save();
    }
}

int LevelDashManager::GetPreviousRank() {
    const PreviousRace* const race = FindPrevious(true);
    return race ? race->Rank : 0;
}
void LevelDashManager::ForgetPreviousRank() {
    if (const PreviousRace* const race = FindPrevious(true)) Forget(*race);
}

// ---- As a live event

// If two devices have begun at different levels, the account's one counts.
void LevelDashManager::MergeFeatureInstanceStates(LevelDashInstanceCustomData& merged,
                                                  const LevelDashInstanceCustomData& current,
                                                  const LevelDashInstanceCustomData& cloud) {
    merged.JoinedInstanceId = cloud.JoinedInstanceId.empty() ? current.JoinedInstanceId : cloud.JoinedInstanceId;
    const auto [first, second] = std::minmax(current.JoinedLevel, cloud.JoinedLevel);
    // The lower level, since the player had come farther when he joined on the second device.
    merged.JoinedLevel = first < 1 ? second : first;
    merged.StartLevel = cloud.StartLevel < 1 ? current.StartLevel : cloud.StartLevel;
}

std::string LevelDashManager::GetNotificationText(TimeSpan left, const FeatureInstance&) const {
    return Text::Fill(L::Get("There are only {0} hours left of the Level Dash!"), {Text::OfNumber(left.TotalHours())});
}
