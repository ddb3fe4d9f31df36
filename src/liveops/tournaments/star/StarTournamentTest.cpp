#include "liveops/tournaments/StarTournament.h"

#include "cloud/sync/PresentPlayerSystemBuilder.h"
#include "liveops/EventFixture.h"
#include "liveops/tournaments/star/Flows.h"
#include "liveops/tournaments/star/PlayFlowListener.h"
#include "liveops/tournaments/star/Views.h"

using namespace StarTournament;

namespace {

// Knows one group of four, and says by itself that a prize is taken as soon as somebody has asked for it.
struct StarBackend final : ICloudRequestRunner {
    std::string heard;
    int ownStars = 30, presented = 0;
    bool isCut = false;    // the requests arrive, the answers don't
    bool isEmpty = false;  // they say that all is well, and nothing else
    bool isSlow = false;
    bool losesSubmission = false;
    bool isForgetful = false;  // it doesn't know the tournament any more
    bool isStranger = false;   // the player has no place in it
    std::string joined;        // the tournament that somebody has joined last
    std::string unclaimed;     // the tournament whose prize still waits
    // The answer in place of the prize, which then stays at the backend; empty: no answer arrives.
    std::optional<std::string> failure;

    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        const std::string path = request->endpoint.substr(request->endpoint.rfind('/') + 1);
        heard += path + " ";
        if (path == "join") joined = request->parameters["featureId"].ToText(), isStranger = false;
        std::string result = R"({"returnCode": 0})";
        if (path == "submit") {
            heard += request->parameters["score"]["stars"].ToText() + " ";
            ownStars += static_cast<int>(*request->parameters["score"]["stars"].AsInteger());
            isCut |= losesSubmission;
        } else if (path == "status" && isForgetful) {
            result = fmt::format(R"({{"returnCode": {}}})", static_cast<int>(ReturnCode::NotFound));
        } else if (path == "present" && failure) {
            co_yield NextFrame{};
            if (!failure->empty()) request->Answer(*failure);
            co_return;
        } else if (path == "present") {
            result = fmt::format(R"({{"returnCode": 0, "presentResult": {}}})", ++presented == 1 ? 1 : 2);
        } else if (path == "get-past-unclaimed") {
            result = !unclaimed.empty() && presented == 0
                         ? fmt::format(R"({{"returnCode": 0, "featureId": "{}"}})", unclaimed)
                         : R"({"returnCode": 1})";
        } else {
            result = fmt::format(
                R"({{"returnCode": 0, "entry": {0}, "competitors": {{"entries": [{1}, {0}, {2}, {3}], "users": [{{"_id": "U7", "displayName": "Rosa Marino"}}]}}}})",
                isStranger ? "null" : Entry("me", ownStars), Entry("U7", 12), Entry("D9", 30), Entry("D3", 7));
        }
        do co_yield NextFrame{};
        while (isSlow);
        if (!isCut) request->Answer(isEmpty ? R"({"returnCode": 0})" : result);
    }
    static std::string Entry(const std::string& id, int stars) {
        return fmt::format(R"({{"_id": "{0}", "device": "{0}", "score": {{"stars": {1}, "maxLevel": 20}}}})", id,
                           stars);
    }
};

constexpr const char* configurationText =
    R"({"StarTournamentConfig": {"Enabled": true, "LevelRequired": 20, "Rewards": [
    {"Rank": 1, "Items": [{"Type": "Coin", "Amount": 500}, {"Type": "Coin", "Amount": -5}]},
    {"Rank": 2, "Items": [{"Type": "Coin", "Amount": 200}]}]}})";

struct StarTournamentTest : EventFixture {
    StarTournamentTest() : EventFixture(configurationText) {
        account->user = CloudUser{.cloudId = "me", .displayName = "Kim Lee"};
        planned = {MakeEvent("this-week", "star-tournament")};
        Open();
    }

    // The game starts with what is stored.
    void Open() {
        fiber->Terminate();
        flows.reset(), synchronizer.reset(), submitter.reset(), handler.reset();
        StartGame();
        progression->Developer_CompleteLevels(19, 1, false);
        handler = std::make_shared<StarTournamentFeatureHandler>(features, progression, configuration);
        Register({handler});
        const auto factory = std::make_shared<RequestFactory>(backend);
        player = PresentPlayerSystemBuilder({account, settings, factory}).Build().player;
        const auto requests = std::make_shared<CloudRequests>(factory, progression, analytics);
        submitter = std::make_shared<StarSubmitter>(handler, requests, player);
        prizes = std::make_shared<PresentClaims>("StarTournament", inventory, player);
        synchronizer = std::make_shared<Synchronizer>(*features, handler, requests, prizes, *account);
        flows = std::make_shared<Flows>(Flows::Services{handler, requests, submitter, synchronizer, prizes, progression,
                                                        std::make_shared<DialogViewProvider>(), news});
    }
    void Synchronize() {
        synchronizer->Synchronize(false);
        Frames(20);
    }
    void ComeToMap() {
        Synchronize();
        fiber->Start(flows->RunByItself(&views));
        Frames(60);
    }
    std::string Heard() { return std::exchange(backend->heard, {}); }

    std::shared_ptr<StarBackend> backend = std::make_shared<StarBackend>();
    std::shared_ptr<StarTournamentFeatureHandler> handler;
    std::shared_ptr<StarSubmitter> submitter;
    std::shared_ptr<PresentClaims> prizes;
    std::shared_ptr<Synchronizer> synchronizer;
    std::shared_ptr<MapNews> news = std::make_shared<MapNews>(configuration);
    std::shared_ptr<Flows> flows;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

}  // namespace

TEST_F(StarTournamentTest, LeadsFromItsNewsToThePrize) {
    ComeToMap();
    EXPECT_EQ(Heard(), "join get-past-unclaimed ");
    EXPECT_TRUE(handler->Participating());
    EXPECT_EQ(Close(0), "StarTournamentStartView");
    ComeToMap();
    EXPECT_EQ(Close(0), "") << "he knows";

    LetEventsEnd();
    ComeToMap();
    EXPECT_EQ(synchronizer->Ended().Rank(), 1) << "before who has as many stars";
    EXPECT_EQ(synchronizer->Ended().Participants()[2].FirstName, "Rosa");
    EXPECT_EQ(Close(0), "StarTournamentEndedView");
    EXPECT_TRUE(handler->HasActiveFeature()) << "he is asked again";
    ComeToMap();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(inventory->Coins(), 500) << "before it is shown";
    EXPECT_EQ(Close(0), "StarTournamentRewardView");
    EXPECT_FALSE(handler->HasActiveFeature());
    ComeToMap();
    EXPECT_EQ(Close(0), "");
}

TEST_F(StarTournamentTest, ItsNewsDoesntWaitForAWindowWithPresents) {
    Json settings = Json::Parse(configurationText);
    settings.Set("PopupConfig", Json::Parse(R"({"hoursBetweenInvitations": 20})"));
    configuration->Set(settings);
    EXPECT_TRUE(news->TryInvite("SeasonPassMapButton"));
    news->ShowsPresents();
    ComeToMap();
    EXPECT_EQ(Close(0), "StarTournamentStartView");
}

TEST_F(StarTournamentTest, StandingsCanBeOpenedAgainWhileTheBackendThinks) {
    ComeToMap();
    Close(0);
    backend->isSlow = true;
    fiber->Start(flows->RunFromButton(&views));
    Frames(60);
    EXPECT_EQ(Close(0), "StarTournamentLeaderboardView");
    EXPECT_TRUE(fiber->IsTerminated()) << "the button waits for this";
}

TEST_F(StarTournamentTest, WhoWinsNothingSeesTheFinalStandingsOnce) {
    backend->ownStars = 10;
    ComeToMap();
    Close(0);
    LetEventsEnd();
    news->hasSeenWindow = true;
    ComeToMap();
    EXPECT_EQ(Close(0), "") << "one piece of news at a time";
    news->hasSeenWindow = false;
    ComeToMap();
    EXPECT_EQ(synchronizer->Ended().Rank(), 3);
    EXPECT_EQ(backend->presented, 1) << "also when he closes the game now";
    EXPECT_EQ(Close(0), "StarTournamentLeaderboardView");
    ComeToMap();
    EXPECT_EQ(Close(0), "");
}

TEST_F(StarTournamentTest, WhoComesBackWeeksLaterHearsOnlyOfAPrize) {
    backend->ownStars = 10;
    ComeToMap();
    Close(0);
    PassTime(20 * 24 * 60 * 60);
    ComeToMap();
    EXPECT_EQ(Close(0), "");
    EXPECT_FALSE(handler->HasActiveFeature());
}

TEST_F(StarTournamentTest, WhoHasNoStarSeesTheFinalStandingsWhenHeAsks) {
    backend->ownStars = 0;
    ComeToMap();
    Close(0);
    LetEventsEnd();
    fiber->Start(flows->RunFromButton(&views));
    Frames(60);
    EXPECT_EQ(Close(0), "StarTournamentLeaderboardView");
    EXPECT_FALSE(handler->HasActiveFeature());
}

TEST_F(StarTournamentTest, OneThatTheBackendHasForgottenMakesRoomForTheNext) {
    ComeToMap();
    Close(0);
    LetEventsEnd();
    backend->isForgetful = true;
    Synchronize();
    EXPECT_FALSE(handler->HasActiveFeature());
    FeatureData next = MakeEvent("next-week", "star-tournament");
    next.EndUnixTime = 9000;
    Plan({next});
    ComeToMap();
    EXPECT_EQ(Close(0), "StarTournamentStartView");
}

TEST_F(StarTournamentTest, WhoTapsTwiceInVainLeavesTheOneThatHeHasTapped) {
    const auto tapInVain = [&] {
        backend->isCut = true;
        fiber->Start(flows->RunFromButton(&views));
        Frames(60);
        EXPECT_EQ(Close(0), "MessageBoxView");
        backend->isCut = false;
        return !handler->HasActiveFeature();
    };
    ComeToMap();
    Close(0);
    LetEventsEnd();
    EXPECT_FALSE(tapInVain());
    ComeToMap();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    Close(0);
    FeatureData next = MakeEvent("next-week", "star-tournament");
    next.EndUnixTime = 9000;
    Plan({next});
    ComeToMap();
    Close(0);
    LetEventsEnd();
    EXPECT_FALSE(tapInVain());
    EXPECT_TRUE(tapInVain());
}

// The last one has too little time left to begin.
TEST_F(StarTournamentTest, JoinsTheOneThatBegins) {
    FeatureData last = MakeEvent("last-week", "star-tournament");
    last.StartUnixTime = 800;
    last.MinDuration = 4500;
    Plan({last, MakeEvent("this-week", "star-tournament")});
    Frames(20);
    EXPECT_EQ(handler->GetFeatureInstanceId(), "this-week");
    EXPECT_EQ(backend->joined, "this-week");
}

// Asking takes the prize. When the answer is lost, the player who has asked still gets it later.
TEST_F(StarTournamentTest, PrizeSurvivesAnswersWithoutTheirContent) {
    ComeToMap();
    Close(0);
    LetEventsEnd();
    backend->isEmpty = true;
    ComeToMap();
    EXPECT_EQ(Close(0), "");
    backend->isEmpty = false;
    ComeToMap();
    backend->isEmpty = true;
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    backend->isEmpty = false;
    ComeToMap();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST_F(StarTournamentTest, PrizeSurvivesALostAnswerAndAClosedGame) {
    ComeToMap();
    Close(0);
    LetEventsEnd();
    ComeToMap();
    backend->isCut = true;
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(Close(0), "MessageBoxView");
    EXPECT_EQ(inventory->Coins(), 0);
    backend->isCut = false;
    VantrelPlayerPrefs::Save();
    Open();

    ComeToMap();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(Close(0), "StarTournamentRewardView");
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_EQ(backend->presented, 2);
    EXPECT_TRUE(prizes->Open().empty()) << "nothing more is to be had";
}

// This device asks for the prize without getting it. Then the player takes it on his tablet.
TEST_F(StarTournamentTest, PrizeTakenOnAnotherDeviceIsNotPaidAgain) {
    for (const char* failure : {"", R"({"returnCode": -18})"}) {
        SCOPED_TRACE(failure);
        VantrelPlayerPrefs::DeleteAll();
        VantrelPlayerPrefs::Save();
        backend->presented = 0;
        Open();
        ComeToMap();
        Close(0);
        LetEventsEnd();
        ComeToMap();
        backend->failure = failure;
        EXPECT_EQ(Close(1), "StarTournamentEndedView");
        EXPECT_EQ(Close(0), "MessageBoxView");
        backend->failure.reset();
        backend->presented = 1;
        const bool hasHeard = !*failure;  // the tablet's settings have come
        if (hasHeard) inventory->AddPresent("StarTournament/this-week", {{InventoryItem::Coin, 500}}, "tablet");
        ComeToMap();
        EXPECT_EQ(Close(1), "StarTournamentEndedView");
        EXPECT_EQ(Close(0), "MessageBoxView");
        EXPECT_EQ(inventory->Coins(), hasHeard ? 500 : 0);
        EXPECT_FALSE(handler->HasActiveFeature());
        ComeToMap();
        EXPECT_EQ(Close(0), "");
        planned = {MakeEvent("this-week", "star-tournament")};
        clock->Move(-4001), serverTime -= 4001;
    }
}

// The session of the player ends while he reads that the tournament has ended.
TEST_F(StarTournamentTest, NobodyElseAsksForThePrize) {
    ComeToMap();
    Close(0);
    LetEventsEnd();
    ComeToMap();
    Heard();
    account->userChanged.Raise(std::nullopt);
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(Close(0), "");

    ComeToMap();
    account->userChanged.Raise(account->user);
    backend->ownStars = 10;  // the next player's
    Synchronize();
    Heard();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(inventory->Coins(), 0);
}

TEST_F(StarTournamentTest, PrizeOfAnEarlierOneIsPaid) {
    backend->unclaimed = "last-week";
    ComeToMap();
    Close(0);
    ComeToMap();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(Close(0), "StarTournamentRewardView");
    EXPECT_EQ(inventory->Coins(), 500);
    EXPECT_TRUE(handler->Participating()) << "in the one of now";
}

// The player has joined on this device without looking at the tournament, and has played on another one.
TEST_F(StarTournamentTest, PrizeWonOnAnotherDeviceIsPaid) {
    Synchronize();
    LetEventsEnd();
    ComeToMap();
    EXPECT_EQ(Close(0), "");
    EXPECT_FALSE(handler->HasActiveFeature());
    EXPECT_EQ(backend->presented, 0);
    ComeToMap();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(inventory->Coins(), 500);
}

// The requests to join got lost here.
TEST_F(StarTournamentTest, PrizeIsPaidWhereTheTournamentNeverBegan) {
    backend->isCut = true;
    Synchronize();
    EXPECT_FALSE(handler->HasActiveFeature());
    backend->isCut = false;
    backend->unclaimed = "this-week";
    LetEventsEnd();
    ComeToMap();
    EXPECT_EQ(Close(1), "StarTournamentEndedView");
    EXPECT_EQ(inventory->Coins(), 500);
}

TEST_F(StarTournamentTest, InputIsBackWhenTheStarsHaveFlown) {
    for (const int framesOfButton : {1000, 20, 60}) {
        SceneObject& button = SceneObject::Create("Button");
        fiber->Start(AnimateStars(3, false, {100, 0, 0}, {}, &button));
        EXPECT_TRUE(UICamera::InputDisabled());
        Frames(std::min(framesOfButton, 200));
        button.Destroy();
        Frames(100);
        EXPECT_TRUE(fiber->IsTerminated());
        EXPECT_FALSE(UICamera::InputDisabled()) << framesOfButton;
    }
}

TEST_F(StarTournamentTest, StarsWaitUntilTheBackendHasThem) {
    ComeToMap();
    Close(0);
    Heard();
    const auto submit = [&] {
        submitter->SubmitStars(false);
        Frames(8);
    };
    backend->isCut = true;
    submitter->AddStars(3);
    submit();
    EXPECT_EQ(submitter->StarsToSubmit(), 3);
    backend->isCut = false;
    backend->losesSubmission = true;  // it has them, and the answer is lost
    submit();
    EXPECT_EQ(submitter->StarsToSubmit(), 3);
    backend->isCut = backend->losesSubmission = false;
    submitter->AddStars(1);
    submitter->SubmitStars(false);
    for (int i = 0; i < 8 && !backend->heard.ends_with("submit 1 "); ++i) Frames(1);
    submitter->AddStars(2);  // while the first star is being sent
    submitter->SubmitStars(false);
    Frames(8);
    EXPECT_EQ(Heard(), "status status submit 3 status submit 1 ");
    EXPECT_EQ(backend->ownStars, 34) << "each once";
    EXPECT_EQ(submitter->StarsToSubmit(), 2);
    submitter->SubmitStars(false);
    submitter->AddStars(1);
    fiber->Start(submitter->SubmitAll());  // the player signs out
    Frames(20);
    EXPECT_EQ(backend->ownStars, 37);
    EXPECT_EQ(submitter->StarsToSubmit(), 0);
    submitter->AddStars(1);
    SignIn("somebody else");
    EXPECT_EQ(submitter->StarsToSubmit(), 0);
    submitter->AddStars(5);
    SignIn("me");
    EXPECT_EQ(submitter->StarsToSubmit(), 1) << "they have waited for him";
    SignIn("somebody else");
    EXPECT_EQ(submitter->StarsToSubmit(), 5);
}

// The clock is ahead, and there is no connection.
TEST_F(StarTournamentTest, StarsWaitWhileTheTournamentSeemsToBeOver) {
    ComeToMap();
    submitter->AddStars(3);
    planned.clear();
    VantrelPlayerPrefs::Save();
    Open();
    clock->Move(5000);
    features->ApplicationWillEnterForeground();
    EXPECT_FALSE(handler->HasActiveFeature());
    EXPECT_EQ(submitter->StarsToSubmit(), 3);
    features->ServerTimeUpdated(serverTime);
    features->FadedToBlack();
    EXPECT_TRUE(handler->HasActiveFeature());
    EXPECT_EQ(submitter->StarsToSubmit(), 3);
}

TEST_F(StarTournamentTest, StarsFromBeforeSigningInStayWithWhoSignedIn) {
    account->user.reset();
    Open();
    submitter->AddStars(2);
    SignIn("me");
    EXPECT_EQ(submitter->StarsToSubmit(), 2);
    SignIn("somebody else");
    EXPECT_EQ(submitter->StarsToSubmit(), 0);
    SignIn("me");
    EXPECT_EQ(submitter->StarsToSubmit(), 2);
}

TEST_F(StarTournamentTest, StarsCountForWhoeverHasAnAccountHere) {
    SignIn("me");
    ComeToMap();
    Close(0);
    const auto submit = [&] {
        submitter->AddStars(2);
        submitter->SubmitStars(false);
        Frames(12);
        return Heard();
    };
    Heard();
    account->user.reset();
    backend->isStranger = true;
    EXPECT_EQ(submit(), "status ") << "they wait until he has signed in again";
    backend->isStranger = false;
    account->user = CloudUser{.cloudId = "somebody else"};
    EXPECT_EQ(submit(), "") << "whose own game is on its way";
    SignIn("me");
    EXPECT_EQ(submit(), "status submit 6 ");
    account->user.reset();
    EXPECT_EQ(submit(), "status submit 2 ") << "he stays signed out, and has joined the next one so";
    SignIn("somebody new");
    backend->isStranger = true;
    EXPECT_EQ(submit(), "status join submit 2 ");
}
