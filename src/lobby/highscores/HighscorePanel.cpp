#include "lobby/HighscorePanel.h"

#include <algorithm>

#include "accounts/AskFriends.h"
#include "accounts/Authentication.h"
#include "accounts/Portraits.h"
#include "base/StableHash.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/IAccount.h"
#include "levels/LevelDatabase.h"
#include "lobby/Tournament.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"
#include "ui/UISetup.h"

namespace {

constexpr std::size_t longestName = 15;
constexpr int rowsBetweenOffers = 4, fewRows = 3;

constexpr float overtakingTime = 0.4f;

std::shared_ptr<IAccount> Account() { return ManagerRepository::Get<IAccount>(); }

bool IsOfMainMap(const LevelProxy& level) {
    return std::dynamic_pointer_cast<MainLevelDatabase>(level.LevelCollection()) != nullptr;
}
bool IsOfTournament(const LevelProxy& level) {
    return level.GetMapIdentifier() == "Tournament" && ManagerRepository::Has<ITournamentCloud>();
}

// Whether to offer playing with friends, who come from one network. Where players can also sign in with "apple", only
// those who already use that network are asked.
bool IsPlayWithFriendsAvailable() {
    const auto account = Account();
    return account->IsPlatformSupported("facebook") &&
           (!account->IsPlatformSupported("apple") || account->IsLoggedInToPlatform("facebook"));
}

// A friend, or the player himself.
std::optional<CloudUser> FindUser(const std::string& cloudId) {
    const auto friends = Account()->GetFriendsUsers();
    if (const auto found = std::ranges::find(friends, cloudId, &CloudUser::cloudId); found != friends.end())
        return *found;
    const auto& own = Account()->GetCloudUser();
    return own && own->cloudId == cloudId ? own : std::nullopt;
}

bool IsOwn(const CloudScore& score, const std::optional<CloudUser>& user) {
    const auto& own = Account()->GetCloudUser();
    if (own && user && own->cloudId == user->cloudId) return true;
    const auto& device = Account()->GetCloudDevice();
    return device && !device->cloudId.empty() && device->cloudId == score.deviceId;
}

// The player's score in a level when he last looked at its strip. After the level his new score is in the list already,
// and this tells how he has moved on.
struct OwnPlace {
    std::string player;
    int level = -1, score = 0;
};
OwnPlace lastSeen;

// The player's own score, or 0.
int OwnScore(const std::optional<std::vector<CloudScore>>& scores) {
    const auto& own = Account()->GetCloudUser();
    if (!own || !scores) return 0;
    const auto found = std::ranges::find(*scores, own->cloudId, &CloudScore::userId);
    return found == scores->end() ? 0 : found->score;
}

}  // namespace

// ---- A row

void HighscoreCell::Describe(Description<HighscoreCell>& type) {
    type.Extends<Component>()
        .Field("scoreLabel", &HighscoreCell::scoreLabel)
        .Field("nameLabel", &HighscoreCell::nameLabel)
        .Field("portrait", &HighscoreCell::portrait)
        .Field("numberOneRoot", &HighscoreCell::numberOneRoot)
        .Field("crowns", &HighscoreCell::crowns)
        .Field("crownOfWinner", &HighscoreCell::crownOfWinner)
        .Field("crowning", &HighscoreCell::crowning)
        .Field("meRoot", &HighscoreCell::meRoot);
}

void HighscoreCell::Initialize(const CloudScore& score, int rank) {
    const std::optional<CloudUser> user = score.facebookId.empty() ? FindUser(score.userId) : std::nullopt;
    isMe = IsOwn(score, user);
    if (meRoot) meRoot->SetActive(isMe);
    scoreLabel->SetText(L::FormatNumber(score.score));

    name = CloudUser{.displayName = score.displayName}.GetFirstName(longestName);
    if (name.empty() && user) name = user->GetFirstName(longestName);
    if (name.empty())
        name = isMe ? L::Get("You")
                    : PortraitsTextureDatabase::GetRandomName(StableHash(user ? user->externalId : score.deviceId));
    ShowRank(rank);

    auto& face = *portrait->GetInstance<FacebookPortraitWithProgress>();
    if (isMe)
        face.ShowSelf();
    else
        face.ShowPlayer(user ? user->externalId : score.facebookId, score.deviceId);
}

void HighscoreCell::ShowRank(int rank) {
    if (numberOneRoot) numberOneRoot->SetActive(rank == 1);
    for (int place = 1; const auto& crown : crowns) crown->SetActive(place++ == rank);
    nameLabel->SetText(fmt::format("{}. {}", rank, name));
    portrait->GetInstance<FacebookPortraitWithProgress>()->SetFrame(isMe        ? "portrait-own"
                                                                    : rank == 1 ? "portrait-first"
                                                                                : "portrait");
}

Routine HighscoreCell::WearCrown() {
    crownOfWinner->SetActive(true);
    return FiberAnimation::ScaleTransform(crownOfWinner, vec3(0), vec3(1), crowning, 0);
}

// ---- The strip

void HighscorePanel::Describe(Description<HighscorePanel>& type) {
    type.Extends<Component>()
        .Field("list", &HighscorePanel::list)
        .Field("elementTemplate", &HighscorePanel::elementTemplate)
        .Field("inviteOthersTemplate", &HighscorePanel::inviteOthersTemplate);
    type.Field("loadingPivot", &HighscorePanel::loadingPivot)
        .Field("connectingErrorPivot", &HighscorePanel::connectingErrorPivot)
        .Field("connectionErrorLabel", &HighscorePanel::connectionErrorLabel)
        .Field("playWithFriendsPivot", &HighscorePanel::playWithFriendsPivot)
        .Field("noScoresYet", &HighscorePanel::noScoresYet);
    type.Message("FacebookPlayWithFriendsClicked", &HighscorePanel::FacebookPlayWithFriendsClicked)
        .Message("ButtonAskOther", &HighscorePanel::ButtonAskOther);
}

bool HighscorePanel::IsAvailable(const LevelProxy& level) {
    return IsOfTournament(level) ||
           (ManagerRepository::Has<ILeaderboards>() && IsOfMainMap(level) && IsPlayWithFriendsAvailable());
}

void HighscorePanel::Initialize(LevelProxy shownLevel) {
    level = std::move(shownLevel);
    signedIn = Account()->loggedIn.Subscribe([this] { ShowPage(); });
    userChanged = Account()->userChanged.Subscribe([this](const std::optional<CloudUser>& user) {
        if (!user) ShowPage();
    });
    ShowPage();
}

void HighscorePanel::ShowPage() {
    fiber->Terminate();
    list->BeginAdding();  // none of the scores of a player who has left
    list->EndAdding();
    const bool hasScores = IsOfTournament(*level) || Account()->HasValidCloudUser();
    loadingPivot->SetActive(hasScores);
    connectingErrorPivot->SetActive(false);
    noScoresYet->SetActive(false);
    playWithFriendsPivot->SetActive(!hasScores);
    if (hasScores) fiber->Start(FetchScores());
}

Routine HighscorePanel::FetchScores() {
    const int number = level->Index();
    if (IsOfTournament(*level)) {
        const auto tournament = ManagerRepository::Get<ITournamentCloud>();
        co_yield tournament->Update();
        auto scores = tournament->GetSortedLeaderboardScores(number);
        std::erase_if(scores, [](const CloudScore& score) { return score.score < 1; });
        const auto& own = Account()->GetCloudUser();
        for (CloudScore& score : scores) {
            // The player's own face is known without the network.
            if (own && score.userId == own->cloudId) score.facebookId.clear();
        }
        loadingPivot->SetActive(false);
        noScoresYet->SetActive(scores.empty());
        if (!scores.empty()) UpdateUI(scores);
        co_return;
    }
    const auto leaderboards = ManagerRepository::Get<ILeaderboards>();
    const auto cached = leaderboards->GetCachedCloudScores(number);
    const bool hasAny = cached && !cached->empty();
    const auto& own = Account()->GetCloudUser();
    const OwnPlace before = std::exchange(lastSeen, {own ? own->cloudId : "", number, OwnScore(cached)});
    loadingPivot->SetActive(!hasAny);
    if (hasAny) UpdateUI(*cached);
    co_yield leaderboards->UpdateCachedCloudScoresCr(number);
    loadingPivot->SetActive(false);
    const auto updated = leaderboards->GetCachedCloudScores(number);
    if (!updated) {
        ShowConnectionError();
        co_return;
    }
    UpdateUI(*updated);
    lastSeen.score = OwnScore(updated);
    const bool isSameStrip = before.player == lastSeen.player && before.level == number;
    if (isSameStrip && beatenRow && lastSeen.score > before.score && beatenScore >= before.score) co_yield Overtake();
}

// Shows how the player and the one whom he has overtaken change their places.
Routine HighscorePanel::Overtake() {
    const Handle<SceneObject> own = ownRow, beaten = beatenRow;
    const vec3 front = own->LocalPosition(), behind = beaten->LocalPosition();
    const auto place = [=, rank = ownRank](float way) {
        if (!own || !beaten) return;
        own->Need<HighscoreCell>().ShowRank(way < 0.5f ? rank + 1 : rank);
        beaten->Need<HighscoreCell>().ShowRank(way < 0.5f ? rank : rank + 1);
        own->SetLocalPosition(glm::mix(behind, front, way) - vec3(0, 0, way < 1 ? 5 : 0));
        beaten->SetLocalPosition(glm::mix(front, behind, way));
    };
    place(0);
    // The list hides rows outside its visible part, but both must be seen now.
    for (const auto& row : {own, beaten}) row->SetActive(true);
    while (!isWatched) co_yield NextFrame{};
    co_yield FiberHelper::Wait(0.5f);
    co_yield FiberAnimation::Animate(overtakingTime, Curve::EaseInOut(0, 0, 1, 1), place);
    place(1);
    if (own) co_yield own->Need<HighscoreCell>().WearCrown();
}

// Hides the strip when no scores are known and the backend can't be reached.
void HighscorePanel::ShowConnectionError() {
    connectingErrorPivot->SetActive(true);
    connectionErrorLabel->SetText(L::Get("No Scores available"));
    noScoresYet->SetActive(false);
    Owner().SetActive(false);
    Gone.Raise();
}

void HighscorePanel::UpdateUI(const std::vector<CloudScore>& scores) {
    connectingErrorPivot->SetActive(false);
    noScoresYet->SetActive(scores.empty());
    const auto& own = Account()->GetCloudUser();
    Handle<SceneObject> middle;  // the player's own row, or else the first one
    ownRow = beatenRow = nullptr;
    list->BeginAdding();
    if (scores.empty()) {  // the text has to leave room for the offer to ask friends
        const float taken = AddAskFriendsCell() ? GetElementSize(*inviteOthersTemplate).x : 0;
        const vec3 place = noScoresYet->LocalPosition();
        noScoresYet->SetLocalPosition({taken / 2, place.y, place.z});
    }
    for (int rank = 1; const CloudScore& score : scores) {
        SceneObject& row = SceneObject::Clone(*elementTemplate);
        list->AddToContent(row.Need<UIElement>());
        row.Need<HighscoreCell>().Initialize(score, rank);
        if (ownRow && !beatenRow) beatenRow = &row, beatenScore = score.score;
        if (own && score.userId == own->cloudId) ownRow = &row, ownRank = rank;
        if (!middle || ownRow == &row) middle = &row;
        const bool isLast = rank == static_cast<int>(scores.size());
        if (Account()->HasValidCloudDevice() && (rank % rowsBetweenOffers == 0 || (isLast && rank <= fewRows)))
            AddAskFriendsCell();
        ++rank;
    }
    list->EndAdding();
    if (middle) list->SetScroll(-vec2(middle->LocalPosition()));
    UIUpdated.Raise();
}

bool HighscorePanel::AddAskFriendsCell() {
    if (!IsPlayWithFriendsAvailable() || !ManagerRepository::Has<IAppRequestSender>()) return false;
    list->AddToContent(SceneObject::Clone(*inviteOthersTemplate).Need<UIElement>());
    return true;
}

// ---- Friends

void HighscorePanel::ButtonAskOther() {
    UISetup::Get().soundButtonNormal.Play();
    if (!processingInviteRequest) friendsFiber->Start(InviteFriends());
}

Routine HighscorePanel::InviteFriends() {
    co_yield OnExit{[this] { processingInviteRequest = false; }};
    processingInviteRequest = true;
    co_yield AskFriends::Invite();
}

void HighscorePanel::FacebookPlayWithFriendsClicked() { friendsFiber->Start(Authentication::Run({})); }
