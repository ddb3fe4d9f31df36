#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cloud/client/RequestFactory.h"
#include "cloud/client/TournamentRecords.h"
#include "cloud/sync/CloudIdentity.h"
#include "cloud/sync/Leaderboards.h"
#include "inventory/PresentClaims.h"
#include "inventory/TournamentConfig.h"
#include "lobby/Tournament.h"
#include "platform/Configuration.h"
#include "runtime/DateHelper.h"

// The backend's last answer.
struct TournamentState {
    int periodId = 0;
    std::int64_t tournamentId = 0;  // the group in which the player sits, 0 while he sits in none; it tells the rank
    std::vector<TournamentEntryDTO> entries;
    std::vector<BasicCloudUserDTO> users;
    int endsInSeconds = 0, closesInSeconds = 0;  // counted from the moment of the answer
    DateTime utcReceived;
    PresentResultEnum presentResult = PresentResultEnum::Unknown;

    static void Describe(auto& type) {
        using State = TournamentState;
        type.Json("pid", &State::periodId).Json("tid", &State::tournamentId).Json("en", &State::entries);
        type.Json("tcu", &State::users).Json("e", &State::endsInSeconds).Json("c", &State::closesInSeconds);
        type.Json("r", &State::utcReceived).Json("pr", &State::presentResult);
    }
};

// The tournament that the player is in, as the backend told it last. All that can be asked follows from that and from
// the clock, so it is the same after a restart, and on another device.
class TournamentCloud final : public ITournamentCloud, public std::enable_shared_from_this<TournamentCloud> {
public:
    TournamentCloud(std::shared_ptr<IAccount> account, std::shared_ptr<RequestFactory> requests,
                    std::shared_ptr<IConfigurationManager> configuration, std::unique_ptr<PresentClaims> prizes,
                    std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());

    Event<> stateUpdated;
    Event<> seatTaken;  // it is certain that he sits in the tournament that he wanted to join here: now he pays

    bool IsValid() const { return state.periodId > 0; }  // the backend has told of a period
    bool IsJoined() const { return IsValid() && state.tournamentId > 0; }
    // Whether players can still join.
    bool IsOpen() const { return IsValid() && SecondsUntil(state.closesInSeconds) > 0; }
    bool HasEnded() const { return IsValid() && SecondsUntilEnd() <= 0; }
    bool IsActive() const { return IsJoined() && !HasEnded(); }
    bool IsResultReady() const;         // whether all scores are final, so that the winners are certain
    bool WasClaimedElsewhere() const {  // the prize was given to this player on another device
        return IsResultReady() && state.presentResult == PresentResultEnum::PreviouslyPresented;
    }

    int PeriodId() const { return state.periodId; }
    std::string TournamentId() const;  // of this period: the next may have groups of the same numbers
    TournamentRank Rank() const;       // none while he isn't in one
    double SecondsUntilEnd() const { return SecondsUntil(state.endsInSeconds); }
    DateTime UtcEndTime() const { return state.utcReceived + TimeSpan::FromSeconds(state.endsInSeconds); }

    // The best first. The player comes before others with as many points.
    const std::vector<CloudScore>& SortedOverallScores() const { return overallScores; }
    std::vector<CloudScore> GetSortedLeaderboardScores(int level) const override;
    bool IsOwn(const CloudScore& score) const { return CloudIdentity::Of(*account).Owns(score.userId, score.deviceId); }
    std::string UserId() const { return CloudIdentity::Of(*account).userId; }  // empty while nobody is signed in
    int GetMyScore(int level) const;
    int GetMyOverallScore() const;
    int GetMyPosition() const;  // from 1 on; behind all others while he isn't among them

    // Each routine gives the return code of the backend. Its answer takes effect in the step in which the routine ends.
    Routine UpdateStatus(EnumeratorResult<int> returnCode);
    Routine Join(TournamentRank rank, EnumeratorResult<int> returnCode);
    Routine Update() override;  // updates the scores; after the end it fetches the result, which brings the prize

    // Keeps the score of a won level until the backend has it. Only scores that are better than before are sent. While
    // another player is signed in, the score waits for its owner.
    void KeepScore(int level, int score);
    Routine SubmitKeptScore(EnumeratorResult<int> returnCode);
    bool HasKeptScore() const;

    void Forget();  // forgets the tournament and everything that belongs to it

private:
    static constexpr std::string_view stateName = "TournamentCloudManagerState",
                                      scoreName = "TournamentManagerUnsubmittedScore",
                                      joiningName = "TournamentManagerJoining";

    double SecondsUntil(int secondsAfterAnswer) const;
    std::string OwnScoreName() const { return std::string(scoreName) + UserId(); }
    std::string KeptScoreName() const;
    void ForgetTournament();
    std::string WhoAsks() const { return "player " + CloudUser::MarkOf(UserId()); }
    const CloudScore* FindOwn(const std::vector<CloudScore>& scores) const;

    std::optional<TournamentResult> FindAsked() const;
    void Take(const TournamentResult& result, PresentResultEnum presentResult = PresentResultEnum::Unknown);
    void SortScores();
    void UserChanged();
    Routine UpdateScores();
    Routine UpdateResult();
    Routine AskForResult(EnumeratorResult<TournamentPresentResult> result, EnumeratorResult<ClaimAnswer> answer);

    std::shared_ptr<IAccount> account;
    std::shared_ptr<RequestFactory> requests;
    ConfigGetter<TournamentConfig> config;
    std::unique_ptr<PresentClaims> prizes;
    std::shared_ptr<IVantrelDateTime> clock;
    TournamentState state;
    std::map<int, std::vector<CloudScore>> levelScores;
    std::vector<CloudScore> overallScores;
    bool isUpdating = false;
    Subscription userChanged;
};
