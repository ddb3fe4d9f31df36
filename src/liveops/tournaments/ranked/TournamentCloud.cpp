#include "liveops/tournaments/ranked/TournamentCloud.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cinttypes>
#include <cstdio>
#include <limits>
#include <tuple>

#include "cloud/client/RequestFactory.h"
#include "liveops/ContestPrize.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr double longestTrouble = 3600;  // seconds for which a score of an ended tournament is sent again

int AddScores(int a, int b) {
    return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{a} + b, 0, std::numeric_limits<int>::max()));
}

struct KeptScore : LocalScore {
    std::int64_t tournamentId = 0;  // 0 in those of older games
    static void Describe(auto& type) { type.template Extends<LocalScore>().Json("t", &KeptScore::tournamentId); }
};

// An answer without a period tells nothing.
int CodeOf(const CloudResponse<TournamentResult>& response) {
    const bool isEmpty = response.WasSuccessful() && response.GetResult().periodId < 1;
    return isEmpty ? ReturnCode::UnexpectedError : response.GetReturnCode();
}

std::optional<int> ReadLevel(const std::string& text) {
    int level = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), level);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(level) : std::nullopt;
}

}  // namespace

TournamentCloud::TournamentCloud(std::shared_ptr<IAccount> givenAccount, std::shared_ptr<RequestFactory> requests,
                                 std::shared_ptr<IConfigurationManager> configuration,
                                 std::unique_ptr<PresentClaims> prizes, std::shared_ptr<IVantrelDateTime> clock)
    : account(std::move(givenAccount)),
      requests(std::move(requests)),
      config(std::move(configuration)),
      prizes(std::move(prizes)),
      clock(std::move(clock)),
      state(JsonSerializer::Decode<TournamentState>(VantrelPlayerPrefs::GetSecuredString(stateName))
                .value_or(TournamentState())),
      userChanged(account->userChanged.Subscribe([this](const std::optional<CloudUser>&) { UserChanged(); })) {
    SortScores();
}

// ---- What is known

double TournamentCloud::SecondsUntil(int secondsAfterAnswer) const {
    return (state.utcReceived + TimeSpan::FromSeconds(secondsAfterAnswer) - clock->UtcNow()).TotalSeconds();
}

bool TournamentCloud::IsResultReady() const {
    return IsJoined() && state.endsInSeconds < 1 &&
           (state.presentResult == PresentResultEnum::Presented ||
            state.presentResult == PresentResultEnum::PreviouslyPresented);
}

std::string TournamentCloud::TournamentId() const {
    return IsJoined() ? fmt::format("{}/{}", state.periodId, state.tournamentId) : "";
}

TournamentRank TournamentCloud::Rank() const {
    if (!IsJoined()) return TournamentRank::None;
    return state.tournamentId >= 30'000'000   ? TournamentRank::Gold
           : state.tournamentId >= 20'000'000 ? TournamentRank::Silver
                                              : TournamentRank::Bronze;
}

// The player's own score. He may be listed twice, with scores from before he signed in and from another device. The
// better one comes first.
const CloudScore* TournamentCloud::FindOwn(const std::vector<CloudScore>& scores) const {
    const auto own = std::ranges::find_if(scores, [this](const CloudScore& score) { return IsOwn(score); });
    return own == scores.end() ? nullptr : &*own;
}

std::vector<CloudScore> TournamentCloud::GetSortedLeaderboardScores(int level) const {
    const auto scores = levelScores.find(level);
    return scores == levelScores.end() ? std::vector<CloudScore>() : scores->second;
}

int TournamentCloud::GetMyScore(int level) const {
    const auto scores = levelScores.find(level);
    const CloudScore* const own = scores == levelScores.end() ? nullptr : FindOwn(scores->second);
    return own ? own->score : 0;
}

int TournamentCloud::GetMyOverallScore() const {
    const CloudScore* const own = FindOwn(overallScores);
    return own ? own->score : 0;
}

int TournamentCloud::GetMyPosition() const {
    const CloudScore* const own = FindOwn(overallScores);
    return 1 + static_cast<int>(own ? own - overallScores.data() : std::ssize(overallScores));
}

void TournamentCloud::SortScores() {
    levelScores.clear();
    overallScores.clear();
    for (const TournamentEntryDTO& entry : state.entries) {
        CloudScore row{.userId = entry.userId, .deviceId = entry.deviceId};
        const auto user = std::ranges::find(state.users, entry.userId, &BasicCloudUserDTO::id);
        if (!entry.userId.empty() && user != state.users.end())
            row.facebookId = user->externalId, row.displayName = user->displayName;
        int sum = 0;
        for (const auto& [name, score] : entry.scores) {
            const auto level = ReadLevel(name);
            if (!level) continue;
            sum = AddScores(sum, score);
            row.leaderboard = *level, row.score = score;
            levelScores[*level].push_back(row);
        }
        row.leaderboard = 0, row.score = sum;
        overallScores.push_back(row);
    }
    const auto order = [this](const CloudScore& score) {
        return std::tuple(score.score, IsOwn(score), score.deviceId);
    };
    for (auto& [level, scores] : levelScores) std::ranges::stable_sort(scores, std::greater(), order);
    std::ranges::stable_sort(overallScores, std::greater(), order);
}

// ---- What the backend says

void TournamentCloud::Take(const TournamentResult& result, PresentResultEnum presentResult) {
    state = {.periodId = result.periodId,
             .tournamentId = result.tournamentId,
             .entries = result.entries,
             .users = result.users,
             .endsInSeconds = result.ends,
             .closesInSeconds = result.closes,
             .utcReceived = clock->UtcNow(),
             .presentResult = presentResult};
    VantrelPlayerPrefs::SetSecuredString(stateName, JsonSerializer::Encode(state));
    SortScores();
    if (VantrelPlayerPrefs::HasKey(joiningName)) {
        const std::string asker = VantrelPlayerPrefs::GetSecuredString(joiningName);
        const bool isHis = asker == WhoAsks() || asker == "player " + UserId();  // the latter comes from older games
        VantrelPlayerPrefs::DeleteKey(joiningName);
        if (isHis && IsJoined()) seatTaken.Raise();
    }
    stateUpdated.Raise();
}

Routine TournamentCloud::UpdateStatus(EnumeratorResult<int> returnCode) {
    const auto request = requests->Make(CreateTournamentStatusRequest, {}, RequestPriority::Interactive);
    co_yield request->Execute();
    returnCode.value = CodeOf(request->GetResponse());
    if (returnCode < 0) co_return;
    const TournamentResult& result = request->GetResponse().GetResult();
    Take(result.tournamentId > 0 ? result : FindAsked().value_or(result));
}

// The tournament whose prize the player has asked for without hearing the answer. The backend counts the prize as
// given, so it doesn't name the tournament any more.
std::optional<TournamentResult> TournamentCloud::FindAsked() const {
    const auto asked = prizes->Open();
    TournamentResult ended;
    if (UserId().empty() || asked.empty() ||
        std::sscanf(asked.front().c_str(), "%d/%" SCNd64, &ended.periodId, &ended.tournamentId) < 2)
        return {};
    return ended;
}

// If the answer is lost, or the game is closed before it comes, the player may sit in the tournament all the same. So
// it is noted what he wanted, and the next answer tells whether he has it.
Routine TournamentCloud::Join(TournamentRank rank, EnumeratorResult<int> returnCode) {
    VantrelPlayerPrefs::SetSecuredString(joiningName, WhoAsks());
    VantrelPlayerPrefs::Save();
    const auto request =
        requests->Make(CreateTournamentJoinRequest, {.tournamentType = static_cast<TournamentTypeEnum>(rank)},
                       RequestPriority::Interactive);
    co_yield request->Execute();
    returnCode.value = CodeOf(request->GetResponse());
    if (returnCode >= 0) Take(request->GetResponse().GetResult());
}

Routine TournamentCloud::Update() {
    const auto self = shared_from_this();
    while (isUpdating && HasEnded()) co_yield NextFrame{};  // the scores are still on their way, and then the result
    if (!IsJoined() || isUpdating || IsResultReady()) co_return;
    co_yield OnExit{[self] { self->isUpdating = false; }};
    isUpdating = true;
    co_yield HasEnded() ? UpdateResult() : UpdateScores();
}

Routine TournamentCloud::UpdateScores() {
    const auto request =
        requests->Make(CreateTournamentGetRequest, {state.periodId, state.tournamentId}, RequestPriority::Interactive);
    co_yield request->Execute();
    if (CodeOf(request->GetResponse()) >= 0) Take(request->GetResponse().GetResult());
}

Routine TournamentCloud::UpdateResult() {
    const EnumeratorResult<TournamentPresentResult> result;
    const EnumeratorResult<ClaimOutcome> outcome;
    co_yield prizes->Claim(
        TournamentId(),
        [=, self = shared_from_this()](EnumeratorResult<ClaimAnswer> answer) {
            return self->AskForResult(result, answer);
        },
        outcome);
    if (outcome.value == ClaimOutcome::Nothing)
        Forget();
    else if (outcome.value != ClaimOutcome::Open)
        Take(result, outcome.value == ClaimOutcome::IsHis ? PresentResultEnum::Presented
                                                          : PresentResultEnum::PreviouslyPresented);
}

Routine TournamentCloud::AskForResult(EnumeratorResult<TournamentPresentResult> result,
                                      EnumeratorResult<ClaimAnswer> answer) {
    const auto request = requests->Make(CreateTournamentPresentRequest, {state.periodId, state.tournamentId},
                                        RequestPriority::Interactive);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    result.value = response.GetResult();
    answer.value = {ReadPrizeAnswer(response, result.value.presentResult), {}, "tournamentReward"};
    // Whoever waited for a tournament that the backend has forgotten could join no other one.
    const bool isForgotten = state.entries.empty();
    if (isForgotten && answer.value.kind == ClaimAnswer::Refused && !response.WasSuccessful())
        answer.value.kind = ClaimAnswer::Nothing;
    if (!response.WasSuccessful() || answer.value.kind == ClaimAnswer::Nothing) co_return;
    if (result.value.periodId < 1) {  // without the places, nobody knows what the prize is
        if (answer.value.kind != ClaimAnswer::Refused) answer.value.kind = ClaimAnswer::Lost;
        co_return;
    }
    Take(result);  // has the final places, or corrects a device's clock that was ahead
    answer.value.items = ItemPackageExtensions::GetGifts(config.Get()->GetPrize(Rank(), GetMyPosition()));
}

// ---- Scores on their way

// The name under which the player's score is kept. If he began before he signed in, his last score still has the name
// without a player.
std::string TournamentCloud::KeptScoreName() const {
    return VantrelPlayerPrefs::HasKey(OwnScoreName()) ? OwnScoreName() : std::string(scoreName);
}

void TournamentCloud::KeepScore(int level, int score) {
    KeptScore kept;
    kept.leaderboard = level;
    kept.score = score;
    kept.tournamentId = state.tournamentId;
    VantrelPlayerPrefs::SetSecuredString(OwnScoreName(), JsonSerializer::Encode(kept));
}
bool TournamentCloud::HasKeptScore() const { return !VantrelPlayerPrefs::GetSecuredString(KeptScoreName()).empty(); }

Routine TournamentCloud::SubmitKeptScore(EnumeratorResult<int> returnCode) {
    returnCode.value = ReturnCode::NoError;
    const std::string name = KeptScoreName();
    const auto kept = JsonSerializer::Decode<KeptScore>(VantrelPlayerPrefs::GetSecuredString(name));
    if (kept && !IsJoined()) {  // another one has played here meanwhile
        co_yield UpdateStatus(returnCode);
        if (returnCode < 0) co_return;
    }
    const bool isOfThis = kept && (kept->tournamentId == 0 || kept->tournamentId == state.tournamentId);
    // Once the result is there, a score comes too late, and its answer would bring the places without the prize.
    if (isOfThis && IsJoined() && !IsResultReady() && kept->score > GetMyScore(kept->leaderboard)) {
        const auto request = requests->Make(CreateTournamentSubmitRequest,
                                            {.periodId = state.periodId,
                                             .tournamentId = state.tournamentId,
                                             .score = {.score = kept->score, .leaderboard = kept->leaderboard}},
                                            RequestPriority::Interactive);
        co_yield request->Execute();
        returnCode.value = CodeOf(request->GetResponse());
        // The backend refuses a late score, or may have trouble with it for ever.
        const bool isSettled = !ReturnCode::IsUncertain(returnCode) ||
                               (returnCode != ReturnCode::ClientConnectionError && SecondsUntilEnd() < -longestTrouble);
        if (returnCode >= 0) {
            Take(request->GetResponse().GetResult());
        } else if (returnCode == ReturnCode::NotFound) {
            Forget();  // the backend doesn't know this tournament
            returnCode.value = ReturnCode::NoError;
        } else if (HasEnded() && isSettled) {
            returnCode.value = ReturnCode::NoError;  // the score came too late, but the player must still get his prize
        } else {
            co_return;
        }
    }
    VantrelPlayerPrefs::DeleteKey(name);
}

// ---- Whose it is

void TournamentCloud::Forget() {
    VantrelPlayerPrefs::DeleteKey(OwnScoreName());
    ForgetTournament();
}

void TournamentCloud::ForgetTournament() {
    state = {};
    VantrelPlayerPrefs::DeleteKey(stateName);
    VantrelPlayerPrefs::DeleteKey(scoreName);
    SortScores();
}

// A tournament that was joined before signing in stays the player's. Another player's tournament is forgotten here, and
// waits for him at the backend.
void TournamentCloud::UserChanged() {
    SortScores();
    if (IsJoined() && !FindOwn(overallScores)) ForgetTournament();
}
