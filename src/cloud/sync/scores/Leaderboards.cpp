#include "cloud/sync/Leaderboards.h"

#include <algorithm>
#include <charconv>
#include <map>

#include "boot/BuilderOf.h"
#include "cloud/client/LeaderboardRecords.h"
#include "cloud/sync/PuzzleCloudSystemBuilder.h"
#include "runtime/FiberCtrl.h"
#include "runtime/LocalStorage.h"

namespace {

std::optional<int> ReadNumber(const std::string& name) {
    int number = 0;
    const char* const end = name.data() + name.size();
    const auto [last, error] = std::from_chars(name.data(), end, number);
    return error == std::errc() && last == end ? std::optional(number) : std::nullopt;
}

struct OwnedScore : LocalScore {
    std::string player;  // see PresentPlayer; empty in those of older games
    static void Describe(auto& type) { type.template Extends<LocalScore>().Json("p", &OwnedScore::player); }
};

// One value for each leaderboard, stored by its number.
template <class T>
class StoredByLeaderboard {
public:
    explicit StoredByLeaderboard(std::string_view key) : place("LeaderboardManager", key) {
        const Json stored = Json::Parse(place.Load());
        for (const auto& [name, value] : stored.AsTable() ? *stored.AsTable() : JsonTable()) {
            const auto leaderboard = ReadNumber(name);
            auto read = JsonSerializer::HashtableToObject<T>(value);
            if (leaderboard && read) values[*leaderboard] = std::move(*read);
        }
    }
    void Save() {
        JsonTable table;
        for (const auto& [leaderboard, value] : values)
            table[std::to_string(leaderboard)] = JsonSerializer::ObjectToHashtable(value);
        place.Save(values.empty() ? "" : Json(std::move(table)).Write());
    }

    std::map<int, T> values;

private:
    PlayerPrefsSignedString place;
};

class Leaderboards final : public ILeaderboards {
public:
    Leaderboards(std::shared_ptr<IAccount> given, std::shared_ptr<RequestFactory> requestFactory,
                 std::shared_ptr<PresentPlayer> player)
        : account(std::move(given)),
          requestFactory(std::move(requestFactory)),
          player(std::move(player)),
          userChanged(account->userChanged.Subscribe([this](const std::optional<CloudUser>&) { UserChanged(); })) {}

    void SubmitScore(int score, int leaderboard) override;
    void SubmitVideoIdForScore(int score, int leaderboard, int videoId) override;
    Routine SubmitLocalScoresCr() override;
    std::optional<std::vector<CloudScore>> GetCachedCloudScores(int leaderboard) const override {
        return cloudScores.values.contains(leaderboard) ? std::optional(ListOf(leaderboard)) : std::nullopt;
    }
    Routine UpdateCachedCloudScoresCr(int leaderboard) override;
    int GetBestScore(int leaderboard) const override;
    int GetPlacement(int leaderboard) const override;
    int GetNumberOfScores(int leaderboard) const override { return static_cast<int>(ListOf(leaderboard).size()); }
    std::optional<CloudScore> GetFirstFriendScoreBetterThan(int score, int leaderboard) const override;

private:
    using List = std::vector<CloudScore>;

    // The next player has friends and best scores of his own. Scores that the backend knows are safe there, so they are
    // forgotten here.
    void UserChanged() {
        cloudScores.values.clear();
        SaveCloudScores();
        std::erase_if(localScores.values, [](const auto& entry) { return entry.second.submittedToCloud; });
        localScores.Save();
        if (account->HasValidCloudUser()) FiberCtrl::Pool().Run(SubmitLocalScoresCr());
    }
    std::string OwnId() const { return account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : ""; }
    // The best score that the player has made on this device, or null.
    const OwnedScore* FindLocal(int leaderboard) const {
        const auto found = localScores.values.find(leaderboard);
        return found != localScores.values.end() && player->Owns(found->second.player) ? &found->second : nullptr;
    }
    // Scores from while he was signed out wait for him, whoever signs in meanwhile.
    bool IsToBeSent(const OwnedScore& score) const {
        return !score.submittedToCloud && (score.player.empty() || score.player == OwnId());
    }
    const List& ListOf(int leaderboard) const {
        static const List none;
        const auto found = cloudScores.values.find(leaderboard);
        return found == cloudScores.values.end() ? none : found->second;
    }
    // Stores a better score in the user's entry, or adds an entry for him. False when his present score is at least as
    // good.
    bool Raise(int leaderboard, const std::string& userId, int score);
    void TakeList(int leaderboard, const std::vector<LeaderboardScoreDTO>& received);
    void SaveCloudScores() {
        cloudScores.Save();
        cachedCloudScoresChanged.Raise();
    }

    std::shared_ptr<IAccount> account;
    std::shared_ptr<RequestFactory> requestFactory;
    std::shared_ptr<PresentPlayer> player;
    StoredByLeaderboard<OwnedScore> localScores{"LocalScores"};
    StoredByLeaderboard<List> cloudScores{"CachedCloudScores"};
    bool isSubmitting = false;
    Subscription userChanged;
};

bool Leaderboards::Raise(int leaderboard, const std::string& userId, int score) {
    List& list = cloudScores.values[leaderboard];
    const auto own = std::ranges::find(list, userId, &CloudScore::userId);
    if (own == list.end())
        list.push_back({.leaderboard = leaderboard, .score = score, .userId = userId});
    else if (own->score < score)
        own->score = score, own->videoId = 0;
    else
        return false;
    std::ranges::stable_sort(list, std::greater(), &CloudScore::score);
    return true;
}

void Leaderboards::SubmitScore(int score, int leaderboard) {
    const OwnedScore* const known = FindLocal(leaderboard);
    if (score <= (known ? known->score : 0)) return;
    const std::string ownId = OwnId();
    const bool isHisGame = !ownId.empty() && ownId == player->Id();  // otherwise he hasn't chosen between two yet
    if (isHisGame) {
        if (!Raise(leaderboard, ownId, score)) return;
        SaveCloudScores();
    }
    OwnedScore& local = localScores.values[leaderboard];
    local.player = player->Id();
    local.leaderboard = leaderboard;
    local.score = score;
    local.submittedToCloud = false;
    localScores.Save();
    if (isHisGame) FiberCtrl::Pool().Run(SubmitLocalScoresCr());
}

void Leaderboards::SubmitVideoIdForScore(int score, int leaderboard, int videoId) {
    const auto local = localScores.values.find(leaderboard);
    if (local == localScores.values.end()) return;
    if (score == local->second.score && score >= GetBestScore(leaderboard)) {
        local->second.submittedToCloud = false;
        local->second.videoId = videoId;
        localScores.Save();
    }
    if (account->HasValidCloudUser()) FiberCtrl::Pool().Run(SubmitLocalScoresCr());
}

Routine Leaderboards::SubmitLocalScoresCr() {
    if (isSubmitting) {  // the present run sends new scores, too
        while (isSubmitting) co_yield NextFrame{};
        co_return;
    }
    isSubmitting = true;
    co_yield OnExit{[this] { isSubmitting = false; }};
    while (account->HasValidCloudUser()) {
        const auto next =
            std::ranges::find_if(localScores.values, [this](const auto& entry) { return IsToBeSent(entry.second); });
        if (next == localScores.values.end()) co_return;
        const int sent = next->second.score;
        const auto request = requestFactory->Make(
            CreateLeaderboardsSubmitRequest, {{.score = sent, .leaderboard = next->first}}, RequestPriority::Default);
        co_yield request->Execute();
        const auto& response = request->GetResponse();
        // The player whose score was sent has signed out since.
        if (response.GetReturnCode() == ReturnCode::SenderHasLeft) continue;
        if (ReturnCode::WasUnheard(response.GetReturnCode())) co_return;
        if (const auto& kept = response.GetResult().score; response.WasSuccessful() && kept) {
            // The backend may hold a better score from another of the player's devices.
            const bool isListed = std::ranges::count(ListOf(kept->leaderboard), kept->userId, &CloudScore::userId) > 0;
            if (isListed && Raise(kept->leaderboard, kept->userId, kept->score)) SaveCloudScores();
        }
        if (next->second.score == sent) {  // otherwise he has beaten it meanwhile
            next->second.submittedToCloud = true;
            localScores.Save();
        }
    }
}

Routine Leaderboards::UpdateCachedCloudScoresCr(int leaderboard) {
    if (!account->HasValidCloudUser()) co_return;
    const auto request = requestFactory->Make(CreateLeaderboardsGetRequest, {leaderboard}, RequestPriority::Default);
    co_yield request->Execute();
    if (!request->GetResponse().WasSuccessful()) co_return;
    for (const auto& [name, received] : request->GetResponse().GetResult().scores) {
        if (const auto number = ReadNumber(name)) TakeList(*number, received);
    }
    SaveCloudScores();
}

void Leaderboards::TakeList(int leaderboard, const std::vector<LeaderboardScoreDTO>& received) {
    List& list = cloudScores.values[leaderboard];
    list.clear();
    for (const auto& [score, userId, itsLeaderboard] : received)
        list.push_back({.leaderboard = itsLeaderboard, .score = score, .userId = userId});
    // The player's own best score counts in the list even before the backend knows it.
    const auto local = localScores.values.find(leaderboard);
    if (local != localScores.values.end() && IsToBeSent(local->second))
        Raise(leaderboard, OwnId(), local->second.score);
}

int Leaderboards::GetBestScore(int leaderboard) const {
    const OwnedScore* const local = FindLocal(leaderboard);
    int best = local ? local->score : 0;
    for (const CloudScore& score : ListOf(leaderboard)) {
        if (score.userId == OwnId()) best = std::max(best, score.score);
    }
    return best;
}

int Leaderboards::GetPlacement(int leaderboard) const {
    const List& list = ListOf(leaderboard);
    const auto own = std::ranges::find(list, OwnId(), &CloudScore::userId);
    return own == list.end() ? -1 : static_cast<int>(own - list.begin()) + 1;
}

std::optional<CloudScore> Leaderboards::GetFirstFriendScoreBetterThan(int score, int leaderboard) const {
    for (const CloudScore& other : ListOf(leaderboard)) {
        if (other.score > score && other.userId != OwnId()) return other;
    }
    return std::nullopt;
}

}  // namespace

PuzzleCloudSystem PuzzleCloudSystemBuilder::Build() {
    const auto& [account, requestFactory, player] = needed;
    const auto leaderboards = std::make_shared<Leaderboards>(account, requestFactory, player);
    // Sends the remaining scores before the player signs out. Otherwise they would count for whoever signs in next.
    account->leaving.Register([weak = std::weak_ptr(leaderboards)] {
        const auto present = weak.lock();
        return present ? present->SubmitLocalScoresCr() : Routine();
    });
    return {leaderboards};
}
template BuilderInfo BuilderOf<PuzzleCloudSystemBuilder>();
