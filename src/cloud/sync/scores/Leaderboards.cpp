#include "cloud/sync/Leaderboards.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <set>

#include "boot/BuilderOf.h"
#include "cloud/client/LeaderboardRecords.h"
#include "cloud/sync/PuzzleCloudSystemBuilder.h"
#include "runtime/FiberCtrl.h"
#include "runtime/LocalStorage.h"

namespace {

constexpr int mostTroubles = 3;

std::optional<int> ReadNumber(const std::string& name) {
    int number = 0;
    const char* const end = name.data() + name.size();
    const auto [last, error] = std::from_chars(name.data(), end, number);
    return error == std::errc() && last == end ? std::optional(number) : std::nullopt;
}

struct OwnedScore : LocalScore {
    std::string player;  // his mark; empty before anybody has signed in
    static void Describe(auto& type) { type.template Extends<LocalScore>().Json("p", &OwnedScore::player); }
};

// Values by name, among the preferences.
template <class T>
class StoredTable {
public:
    explicit StoredTable(std::string_view key) : place("LeaderboardManager", key) {
        const Json stored = Json::Parse(place.Load());
        for (const auto& [name, value] : stored.AsTable() ? *stored.AsTable() : JsonTable()) {
            if (auto read = JsonSerializer::HashtableToObject<T>(value)) values[name] = std::move(*read);
        }
    }
    void Save() {
        JsonTable table;
        for (const auto& [name, value] : values) table[name] = JsonSerializer::ObjectToHashtable(value);
        place.Save(values.empty() ? "" : Json(std::move(table)).Write());
    }

    std::map<std::string, T> values;

private:
    PlayerPrefsSignedString place;
};

class Leaderboards final : public ILeaderboards, public CloudSynchronizable<void> {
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
    AuthenticationMode GetAuthenticationMode() const override { return AuthenticationMode::User; }
    SynchronizationFrequency GetSynchronizationFrequency() const override { return SynchronizationFrequency::Resume; }
    // The run doesn't wait for the scores, which may be hundreds: the map waits for its end.
    Routine Synchronize() override {
        FiberCtrl::Pool().Run(SubmitLocalScoresCr());
        co_return;
    }
    std::optional<std::vector<CloudScore>> GetCachedCloudScores(int leaderboard) const override {
        const bool isKnown = cloudScores.values.contains(std::to_string(leaderboard));
        return isKnown ? std::optional(ListOf(leaderboard)) : std::nullopt;
    }
    Routine UpdateCachedCloudScoresCr(int leaderboard) override;
    int GetBestScore(int leaderboard) const override;
    int GetPlacement(int leaderboard) const override;
    int GetNumberOfScores(int leaderboard) const override { return static_cast<int>(ListOf(leaderboard).size()); }
    std::optional<CloudScore> GetFirstFriendScoreBetterThan(int score, int leaderboard) const override;

private:
    using List = std::vector<CloudScore>;

    // The next player has friends and best scores of his own. Scores that the backend knows are safe there, so they are
    // forgotten here. If he is the same one under a new id, it knows none of them any more.
    void UserChanged() {
        cloudScores.values.clear();
        SaveCloudScores();
        std::erase_if(localScores.values, [mark = OwnMark()](const auto& entry) {
            return entry.second.submittedToCloud && (mark.empty() || CloudUser::MarkOf(entry.second.player) != mark);
        });
        for (auto& [name, score] : localScores.values) score.submittedToCloud = false;
        localScores.Save();
        if (account->HasValidCloudUser()) FiberCtrl::Pool().Run(SubmitLocalScoresCr());
    }
    std::string OwnId() const { return account->HasValidCloudUser() ? account->GetCloudUser()->cloudId : ""; }
    std::string OwnMark() const { return account->HasValidCloudUser() ? account->GetCloudUser()->Mark() : ""; }
    // The best score that the player has made on this device, or null.
    const OwnedScore* FindLocal(int leaderboard) const {
        const OwnedScore* best = nullptr;
        for (const auto& [name, score] : localScores.values) {
            const bool isHis = score.leaderboard == leaderboard && player->Owns(score.player);
            if (isHis && (!best || score.score > best->score)) best = &score;
        }
        return best;
    }
    void Keep(OwnedScore best) {
        best.player = player->Mark();
        std::erase_if(localScores.values, [&](const auto& entry) {
            return entry.second.leaderboard == best.leaderboard && player->Owns(entry.second.player);
        });
        localScores.values[std::to_string(best.leaderboard) + best.player] = best;
        localScores.Save();
    }
    auto FindNext() const {
        return std::ranges::find_if(localScores.values, [this](const auto& entry) {
            return IsToBeSent(entry.second) && !postponed.contains({entry.first, entry.second.score});
        });
    }
    // Scores from while he was signed out wait for him, whoever signs in meanwhile.
    bool IsToBeSent(const OwnedScore& score) const {
        if (score.submittedToCloud || !account->HasValidCloudUser()) return false;
        return CloudUser::MarkOf(score.player) == OwnMark() || (player->IsHere() && player->Owns(score.player));
    }
    const List& ListOf(int leaderboard) const {
        static const List none;
        const auto found = cloudScores.values.find(std::to_string(leaderboard));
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
    StoredTable<OwnedScore> localScores{"LocalScores"};  // one for each leaderboard and player
    StoredTable<List> cloudScores{"CachedCloudScores"};
    std::set<std::pair<std::string, int>> postponed;  // the backend has had trouble with these, so others come first
    bool isSubmitting = false;
    Subscription userChanged;
};

bool Leaderboards::Raise(int leaderboard, const std::string& userId, int score) {
    List& list = cloudScores.values[std::to_string(leaderboard)];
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
    const bool isHere = player->IsHere();
    if (isHere && !Raise(leaderboard, OwnId(), score)) return;
    Keep({{leaderboard, score}});
    if (!isHere) return;
    SaveCloudScores();
    FiberCtrl::Pool().Run(SubmitLocalScoresCr());
}

void Leaderboards::SubmitVideoIdForScore(int score, int leaderboard, int videoId) {
    const OwnedScore* const local = FindLocal(leaderboard);
    if (!local) return;
    if (score == local->score && score >= GetBestScore(leaderboard)) Keep({{leaderboard, score, videoId}});
    if (account->HasValidCloudUser()) FiberCtrl::Pool().Run(SubmitLocalScoresCr());
}

Routine Leaderboards::SubmitLocalScoresCr() {
    if (isSubmitting) {  // the present run sends new scores, too
        while (isSubmitting) co_yield NextFrame{};
        co_return;
    }
    isSubmitting = true;
    co_yield OnExit{[this] { isSubmitting = false; }};
    if (FindNext() == localScores.values.end()) postponed.clear();
    // After several troubles in one run, the next score would fare no better.
    for (int troubles = 0; troubles < mostTroubles && account->HasValidCloudUser();) {
        const auto next = FindNext();
        if (next == localScores.values.end()) co_return;
        const auto [name, sent] = *next;
        const auto request =
            requestFactory->Make(CreateLeaderboardsSubmitRequest,
                                 {{.score = sent.score, .leaderboard = sent.leaderboard}}, RequestPriority::Default);
        co_yield request->Execute();
        const auto& response = request->GetResponse();
        // The player whose score was sent has signed out since.
        if (response.GetReturnCode() == ReturnCode::SenderHasLeft) continue;
        if (response.GetReturnCode() == ReturnCode::ClientConnectionError) co_return;
        if (ReturnCode::IsUncertain(response.GetReturnCode())) {
            postponed.emplace(name, sent.score);
            ++troubles;
            continue;
        }
        if (const auto& kept = response.GetResult().score; response.WasSuccessful() && kept) {
            // The backend may hold a better score from another of the player's devices.
            const bool isListed = std::ranges::count(ListOf(kept->leaderboard), kept->userId, &CloudScore::userId) > 0;
            if (isListed && Raise(kept->leaderboard, kept->userId, kept->score)) SaveCloudScores();
        }
        const auto known = localScores.values.find(name);
        if (known != localScores.values.end() && known->second.score == sent.score) {  // not beaten meanwhile
            known->second.submittedToCloud = true;
            known->second.player = OwnMark();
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
    List& list = cloudScores.values[std::to_string(leaderboard)];
    list.clear();
    for (const auto& [score, userId, itsLeaderboard] : received)
        list.push_back({.leaderboard = itsLeaderboard, .score = score, .userId = userId});
    // The player's own best score counts in the list even before the backend knows it.
    for (const auto& [name, local] : localScores.values)
        if (local.leaderboard == leaderboard && IsToBeSent(local)) Raise(leaderboard, OwnId(), local.score);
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
    const auto& [account, requestFactory, player, synchronizer] = needed;
    const auto leaderboards = std::make_shared<Leaderboards>(account, requestFactory, player);
    synchronizer->RegisterCloudSynchronizable(leaderboards);
    // Sends the remaining scores before the player signs out. Otherwise they would count for whoever signs in next.
    account->leaving.Register([weak = std::weak_ptr(leaderboards)] {
        const auto present = weak.lock();
        return present ? present->SubmitLocalScoresCr() : Routine();
    });
    return {leaderboards};
}
template BuilderInfo BuilderOf<PuzzleCloudSystemBuilder>();
