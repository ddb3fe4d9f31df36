#include "liveops/leveldash/LevelDash.h"

#include "boot/GameEventsSystemBuilder.h"
#include "cloud/sync/PresentPlayerSystemBuilder.h"
#include "liveops/EventFixture.h"
#include "liveops/leveldash/race/Map.h"

using namespace LevelDash;

namespace {

// A backend with one group of five players. It marks a prize as taken as soon as somebody asks for it.
struct Backend final : ICloudRequestRunner {
    std::string heard;
    int level = 0, presented = 0;
    std::map<std::string, int> refusals;  // return codes by the last part of the path
    bool isCut = false;                   // the requests arrive, the answers don't
    bool isEmpty = false;                 // they say that all is well, and nothing else
    bool isShort = false;                 // they leave the others' places out
    bool isOver = false;
    bool areRivalsLazy = false;    // nobody has won a level
    std::string user, otherEntry;  // who plays, and somebody who has played on this phone before

    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        const std::string path = request->endpoint.substr(request->endpoint.rfind('/') + 1);
        heard += path + " ";
        int status = 0;
        if (path == "join" || path == "submit-score") {
            const int told = static_cast<int>(*request->parameters[path == "join" ? "level" : "levelId"].AsInteger());
            heard += std::to_string(told) + " ";
            level = std::max(level, told);
        } else if (path == "reward-status" && isOver) {
            status = ++presented == 1 ? 1 : 2;
        }
        const std::string answer = fmt::format(
            R"({{"returnCode": {6}, "rewardStatus": {0}, "entry": {1}, "competitors": {{"entries": [{7}{2}, {1}, {3}, {4}, {5}],
                "users": [{{"_id": "U7", "displayName": "Rosa Marino", "authSecret": "hush"}}]}}}})",
            status, Entry(user, "phone", level), Entry("U7", "", areRivalsLazy ? 18 : 22),
            Entry("", "D1", areRivalsLazy ? 18 : 22), Entry("", "D2", areRivalsLazy ? 18 : 19), Entry("", "D3", 18),
            refusals[path], otherEntry);
        co_yield NextFrame{};
        if (isShort)
            request->Answer(fmt::format(R"({{"returnCode": 0, "rewardStatus": {}, "entry": {}}})", status,
                                        Entry(user, "phone", level)));
        else if (!isCut)
            request->Answer(isEmpty ? R"({"returnCode": 0})" : answer);
    }
    static std::string Entry(const std::string& user, const std::string& device, int level) {
        return fmt::format(R"({{"userId": "{}", "deviceId": "{}", "maxLevel": {}, "tournamentId": 5}})", user, device,
                           level);
    }
};

struct Sessions final : IGameSessionManager {
    bool HasPendingSessionForRecipient(const void*) const override { return false; }
    void ConsumeSessionForRecipient(const void*) override {}
};

constexpr const char* configurationText = R"({"LevelDashConfig": {
    "Enabled": true, "LevelRequired": 15, "MinimumRequiredLevels": 5, "Rewards": [
        {"Rank": 1, "Items": [{"Type": "Coin", "Amount": 500}]},
        {"Rank": 2, "Items": [{"Type": "Coin", "Amount": 200}, {"Type": "Coin", "Amount": -90}]}]}})";

struct LevelDashTest : EventFixture {
    LevelDashTest() : EventFixture(configurationText) {
        planned = {MakeEvent("dash-1", "level-dash")};
        Open();
    }

    // The game starts with what is stored.
    void Open() {
        fiber->Terminate();
        popups.clear();
        flows.reset(), manager.reset();
        StartGame();
        progression->Developer_CompleteLevels(won - 1, 1, false);
        const auto requests = std::make_shared<RequestFactory>(backend);
        player = PresentPlayerSystemBuilder({account, settings, requests}).Build().player;
        manager = std::make_shared<LevelDashManager>(LevelDashManager::Services{
            features, progression, inventory, configuration, requests, account, player, gameEvents, analytics});
        Register({manager});
        flows = std::make_shared<Flows>(manager, std::make_shared<DialogViewProvider>());
        popups = MakePopups(manager, flows, sessions);
    }
    void Win(int level) {
        // The level's result is stored after this event.
        gameEvents->Emit(GameEventType::MainLevelCompletedFirstTime, {}, level);
        progression->Developer_CompleteLevels(level - 1, 1, false);
        won = level;
        Frames(10);
    }
    void LetItEnd() {
        LetEventsEnd();
        backend->isOver = true;
    }
    void ComeToMap() {
        manager->FadeToBlack();
        Frames(20);
        MapPopupFlow flow;
        for (const auto& popup : popups) {
            if (popup->Name() != "LevelDashStartSessionPopup") popup->TryShowPopup(-1, flow);
        }
        if (!flow.popups.empty()) fiber->Start(flow.popups.front());
        Frames(60);
    }
    // He joins the race, wins some levels, and is away when it ends.
    void PlayToTheEnd() {
        ComeToMap();
        Close(0);
        Win(23);
        LetItEnd();
    }
    std::string Heard() { return std::exchange(backend->heard, {}); }

    int won = 18;
    std::shared_ptr<IGameEventManager> gameEvents = GameEventsSystemBuilder().Build().gameEventManager;
    std::shared_ptr<Sessions> sessions = std::make_shared<Sessions>();
    std::shared_ptr<Backend> backend = std::make_shared<Backend>();
    std::shared_ptr<LevelDashManager> manager;
    std::shared_ptr<Flows> flows;
    std::vector<std::shared_ptr<IMapPopup>> popups;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

}  // namespace

TEST_F(LevelDashTest, LeadsFromItsNewsToThePrize) {
    ComeToMap();
    EXPECT_EQ(Heard(), "join 18 ");
    EXPECT_TRUE(views.GetTopLayerView()->Owner().Find("Text")->Need<UILabel>().Text().ends_with("at level 19!"));
    EXPECT_EQ(Close(1), "LevelDashStartView");
    EXPECT_EQ(Close(0), "LevelDashLeaderboardView");
    EXPECT_EQ(manager->Standings().GetMyRank(), 3) << "22, 22, 19, 18, 18";

    Win(19);
    EXPECT_EQ(Heard(), "submit-score 19 status ") << "the level that was just won";
    Win(20);
    EXPECT_EQ(manager->Standings().GetMyRank(), 2) << "behind two who share the first";
    EXPECT_EQ(manager->Standings().GetUser("U7")->displayName, "Rosa Marino");
    EXPECT_EQ(manager->GetStartLevel(), 18);

    LetItEnd();
    ComeToMap();
    EXPECT_EQ(Close(0), "LevelDashEndedView");
    EXPECT_TRUE(manager->ShouldEnd()) << "he is asked again";
    ComeToMap();
    EXPECT_EQ(Close(0), "") << "in the next session";
    Open();
    ComeToMap();
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(inventory->Coins(), 200) << "before it is shown";
    EXPECT_FALSE(manager->IsActiveOnClient());
    EXPECT_EQ(Close(0), "LevelDashLeaderboardView");
    EXPECT_EQ(Close(0), "LevelDashRewardView");
    EXPECT_EQ(inventory->Coins(), 200);
    EXPECT_EQ(analytics->events.back().name, "levelDashEnded");
}

// Asking takes the prize. When the answer is lost, the player who has asked still gets it later.
TEST_F(LevelDashTest, PrizeSurvivesALostAnswerAndAClosedGame) {
    PlayToTheEnd();
    ComeToMap();
    backend->isCut = true;
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    EXPECT_EQ(Close(0), "LevelDashEndedView") << "he may try again";
    EXPECT_EQ(inventory->Coins(), 0);
    backend->isCut = false;
    VantrelPlayerPrefs::Save();
    Open();
    ComeToMap();
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_EQ(backend->presented, 2);
    Close(0), Close(0);
    VantrelPlayerPrefs::Save();
    Open();
    ComeToMap();
    EXPECT_EQ(Close(0), "") << "nothing more is to be had";
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST_F(LevelDashTest, TroubleOfTheBackendCostsNothing) {
    ComeToMap();
    Close(0);
    backend->refusals = {{"submit-score", -2}};
    Win(23);
    Heard();
    backend->refusals.clear();
    ComeToMap();
    EXPECT_EQ(Heard(), "submit-score 23 status ");
    ComeToMap();
    EXPECT_EQ(Heard(), "status ");

    LetItEnd();
    backend->isEmpty = true;
    ComeToMap();
    EXPECT_FALSE(manager->HasFinalStandings());
    backend->isEmpty = false;
    ComeToMap();
    backend->isEmpty = true;
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    backend->isEmpty = false;
    backend->refusals = {{"reward-status", -2}};
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    backend->refusals.clear();
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(inventory->Coins(), 500);
}

// His other device hears that the prize was given already, and ends the race.
TEST_F(LevelDashTest, PrizeSurvivesALostAnswerWhenAnotherDeviceEndsTheRace) {
    PlayToTheEnd();
    ComeToMap();
    backend->isCut = true;
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    Close(0);
    backend->isCut = false;
    manager->DeactivateFeature();
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_EQ(Close(0), "MessageBoxView");
    ComeToMap();
    EXPECT_EQ(Close(0), "");
}

TEST_F(LevelDashTest, AnotherDeviceHasTakenThePrize) {
    PlayToTheEnd();
    ComeToMap();
    backend->presented = 1;
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    EXPECT_EQ(inventory->Coins(), 0);
    EXPECT_FALSE(manager->IsActiveOnClient());
}

// The backend has refused the player's first request. When he then takes the prize on another device, this one must not
// give it again.
TEST_F(LevelDashTest, ARefusalIsNoLostAnswer) {
    PlayToTheEnd();
    ComeToMap();
    backend->refusals = {{"reward-status", -18}};
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    backend->refusals.clear();
    backend->presented = 1;  // on his other device
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    EXPECT_EQ(inventory->Coins(), 0);
}

// Another device's settings arrive while the player looks at another view.
TEST_F(LevelDashTest, TheEndIsToldOnceItsStandingsAreThereAgain) {
    PlayToTheEnd();
    manager->FadeToBlack();
    Frames(20);
    MapPopupFlow flow;
    for (const auto& popup : popups) popup->TryShowPopup(-1, flow);
    ASSERT_EQ(flow.popups.size(), 1u);
    manager->GetFeatureInstanceCustomData()->HasReceivedFinalStatus = false;
    fiber->Start(flow.popups.front());
    Frames(60);
    EXPECT_EQ(Close(0), "");
    ComeToMap();
    EXPECT_EQ(Close(0), "LevelDashEndedView");
}

TEST_F(LevelDashTest, GoesOnWhenItsEndIsPutOff) {
    ComeToMap();
    Close(0);
    Win(20);
    LetItEnd();
    ComeToMap();
    Close(0);
    FeatureData longer = planned.front();
    longer.EndUnixTime = 9000;
    Plan({longer});
    backend->isOver = false;
    ComeToMap();
    EXPECT_TRUE(manager->IsActive());
    LetItEnd();
    EXPECT_FALSE(manager->HasFinalStandings()) << "those that are known are older";
    ComeToMap();
    EXPECT_TRUE(manager->HasFinalStandings());
}

TEST_F(LevelDashTest, WhoEndedItElsewhereSeesNoRanking) {
    PlayToTheEnd();
    ComeToMap();
    manager->DeactivateFeature();  // another device has ended the race
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    EXPECT_EQ(Close(0), "");
}

// A player who comes back after months finds that the backend no longer knows the race. It must still end, so that the
// next one can begin.
TEST_F(LevelDashTest, EndsWhenTheBackendHasForgottenIt) {
    PlayToTheEnd();
    backend->refusals = {{"status", -404}, {"reward-status", -404}};
    ComeToMap();
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_FALSE(manager->IsActiveOnClient());
    EXPECT_EQ(Close(0), "MessageBoxView");
    EXPECT_EQ(Close(0), "");
    EXPECT_EQ(inventory->Coins(), 0);
}

TEST_F(LevelDashTest, EndsWithItsStandingsForWhoHasWonNothing) {
    ComeToMap();
    Close(0);
    LetItEnd();
    ComeToMap();
    EXPECT_FALSE(manager->IsActiveOnClient());
    EXPECT_EQ(Close(0), "LevelDashLeaderboardView");
    EXPECT_EQ(Close(0), "");
    EXPECT_EQ(backend->presented, 0);
}

TEST_F(LevelDashTest, EndsUnseenForWhoComesBackWeeksLater) {
    ComeToMap();
    Close(0);
    LetItEnd();
    PassTime(20 * 24 * 60 * 60);
    ComeToMap();
    EXPECT_FALSE(manager->IsActiveOnClient());
    EXPECT_EQ(Close(0), "");
}

TEST_F(LevelDashTest, WhereNobodyWinsALevelAllShareTheFirstPrize) {
    backend->areRivalsLazy = true;
    ComeToMap();
    Close(0);
    LetItEnd();
    ComeToMap();
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST_F(LevelDashTest, WhoPlayedOnThisPhoneBeforeIsSomebodyElse) {
    backend->user = "me";
    backend->otherEntry = Backend::Entry("friend", "phone", 30) + ", ";
    account->user = CloudUser{.cloudId = "me"};
    ComeToMap();
    Close(0);
    Win(20);
    EXPECT_EQ(manager->Standings().GetMyRank(), 3) << "30, 22, 22, 20";
    EXPECT_FALSE(manager->Standings().IsOwn(manager->Standings().Entries.front()));
}

TEST_F(LevelDashTest, TwoDevicesShareOneRace) {
    ComeToMap();
    Close(0);
    IFeatureTypeHandler& handler = *manager;
    const auto merge = [&](int here, int there, const char* joinedThere) {
        LevelDashInstanceCustomData current, cloud, merged;
        current.StartLevel = current.JoinedLevel = here, cloud.StartLevel = cloud.JoinedLevel = there;
        current.JoinedInstanceId = "dash-1", cloud.JoinedInstanceId = joinedThere;
        handler.MergeInstanceData(merged, current, cloud);
        return fmt::format("{} {} {}", merged.StartLevel, merged.JoinedLevel, merged.JoinedInstanceId);
    };
    EXPECT_EQ(merge(30, 25, "dash-1"), "25 25 dash-1");
    EXPECT_EQ(merge(25, 30, "dash-1"), "30 25 dash-1");
    EXPECT_EQ(merge(30, -1, ""), "30 30 dash-1");

    // A player who has no place in the race takes one at the next black screen.
    manager->GetFeatureInstanceCustomData()->JoinedInstanceId.clear();
    Heard();
    manager->FadeToBlack();
    Frames(10);
    EXPECT_EQ(Heard(), "join 18 ");
    EXPECT_EQ(manager->GetFeatureInstanceCustomData()->JoinedInstanceId, "dash-1");

    backend->refusals = {{"submit-score", -404}};  // it knows only the other device
    Win(19);
    EXPECT_EQ(Heard(), "submit-score 19 join 19 status ");
}

TEST_F(LevelDashTest, PrizeOfOneThatMadeRoomIsPaidOnce) {
    ComeToMap();
    Close(0);
    Win(23);
    manager->EndPreviousInstanceOfFeature(manager->GetActivatedFeature());
    manager->DeactivateFeature();
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 0) << "the others still run";
    backend->isOver = backend->isShort = true;
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 0) << "nobody knows his rank";
    backend->isShort = false;
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_EQ(Close(0), "MessageBoxView");
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_EQ(Close(0), "");
}

TEST_F(LevelDashTest, PrizeWaitsWhileSomebodyElsePlaysHere) {
    SignIn("me");
    ComeToMap();
    Close(0);
    Win(23);
    manager->EndPreviousInstanceOfFeature(manager->GetActivatedFeature());
    manager->DeactivateFeature();
    SignIn("friend");
    const auto race = std::make_shared<LevelDashInstanceCustomData>();
    race->JoinedInstanceId = "dash-0";
    manager->EndPreviousInstanceOfFeature(
        std::make_shared<ActivatedFeatureInstanceData>(race, FeatureInstanceActivationData{{.Id = "dash-0"}}));
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 0) << "it isn't his";
    SignIn("me");
    backend->isOver = true;
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 500);
}

// The backend knows only the player's account.
TEST_F(LevelDashTest, PrizeWaitsForWhoHasSignedOut) {
    SignIn("me");
    PlayToTheEnd();
    account->user.reset();
    backend->refusals = {{"reward-status", -404}};
    ComeToMap();
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    Close(0);
    ComeToMap();
    backend->refusals.clear();
    backend->presented = 0;
    SignIn("me");
    ComeToMap();
    EXPECT_EQ(inventory->Coins(), 500);
}

// For the backend, whoever asks while he is away is somebody else.
TEST_F(LevelDashTest, NobodyElseGetsHisLevels) {
    SignIn("me");
    ComeToMap();
    Close(0);
    backend->refusals = {{"submit-score", -404}};
    const auto playAs = [&](const std::optional<CloudUser>& user) {
        account->user = user;
        account->userChanged.Raise(user);
        Frames(5);
        Heard();
        Win(won + 1);
        ComeToMap();
        fiber->Start(flows->Open());
        Frames(60);
        EXPECT_EQ(Close(0), user ? "MessageBoxView" : "LevelDashLeaderboardView");
        return Heard();
    };
    EXPECT_FALSE(playAs({}).contains("join")) << "his account has a place already";
    EXPECT_EQ(playAs(CloudUser{.cloudId = "friend"}), "") << "whose own game is on its way";
}

TEST_F(LevelDashTest, NobodyElseEndsHisRace) {
    SignIn("me");
    PlayToTheEnd();
    backend->otherEntry = Backend::Entry("friend", "", 1) + ", ";
    account->user = CloudUser{.cloudId = "friend"};  // whose own game is on its way
    account->userChanged.Raise(account->user);
    ComeToMap();
    EXPECT_EQ(Close(0), "");
    SignIn("me");
    ComeToMap();
    EXPECT_EQ(Close(1), "LevelDashEndedView");
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST_F(LevelDashTest, RivalsStandOnTheMapWhileItRuns) {
    MapPlugin plugin(manager, progression);
    EXPECT_TRUE(plugin.GetRivals().empty());
    ComeToMap();
    Close(0);
    const auto rivals = plugin.GetRivals();
    ASSERT_EQ(rivals.size(), 4u);
    EXPECT_EQ(rivals[0].first.cloudId, "U7");
    EXPECT_EQ(rivals[0].second, 21) << "the dot of level 22";
    account->userChanged.Raise({});
    EXPECT_TRUE(plugin.GetRivals().empty());
    Frames(5);
    EXPECT_EQ(plugin.GetRivals().size(), 4u);
    LetItEnd();
    EXPECT_TRUE(plugin.GetRivals().empty());
}
