#include "liveops/tournaments/ranked/Tournament.h"

#include <gtest/gtest.h>

#include "base/Text.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/client/TimeTrackingSystemBuilder.h"
#include "cloud/sync/PresentPlayerSystemBuilder.h"
#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "inventory/LivesSystemBuilder.h"
#include "liveops/tournaments/ranked/TicketShopView.h"
#include "runtime/RunToEnd.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Account final : PretendAccount {
    void SignIn(std::optional<CloudUser> changed) {
        user = std::move(changed);
        userChanged.Raise(user);
    }
};

// A backend that gives the answers of the test one after the other. When there are no more, the answer is lost.
struct TournamentBackend final : ICloudRequestRunner {
    std::vector<std::string> heard;
    std::deque<std::string> answers;
    bool isSlow = false;
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        heard.push_back(request->endpoint.substr(request->endpoint.rfind('/') + 1));
        while (isSlow) co_yield NextFrame{};
        if (answers.empty()) co_return;
        if (!answers.front().empty()) request->Answer(answers.front());
        answers.pop_front();
    }
};

std::string AnswerOf(std::int64_t id, int ends, const std::string& more = "", const std::string& entries = "") {
    return fmt::format(
        R"({{"returnCode": 0, "periodId": 4, "tournamentId": {}, "ends": {}, "closes": {}, "entries": [{}]{}}})", id,
        ends, ends / 2, entries, more);
}

struct TournamentCloudTest : testing::Test {
    Scene scene;
    std::shared_ptr<Account> account = std::make_shared<Account>();
    std::shared_ptr<TournamentBackend> backend = std::make_shared<TournamentBackend>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>(
        R"({"TournamentConfig": {"Ranks": [{"Identifier": "Bronze", "Prizes": [
            {"RankFrom": 1, "RankTo": 50, "Reward": [
                {"Type": "Coin", "Amount": 300}, {"Type": "Coin", "Amount": -5}]}]}]}})");
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<InventoryManager> inventory;
    std::shared_ptr<TournamentCloud> cloud;
    Event<> resumed;
    std::shared_ptr<IApplicationLifeCycleEvents> lifeCycle = std::make_shared<ApplicationLifeCycleEvents>(resumed);
    std::shared_ptr<ITimeTracker> timeTracker = TimeTrackingSystemBuilder({lifeCycle}).Build(clock).timeTracker;
    std::shared_ptr<ILivesManager> lives;

    TournamentCloudTest() {
        account->user.reset();
        Restart();
    }
    void Restart() {
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        inventory = std::make_shared<InventoryManager>(settings);
        const auto requests = std::make_shared<RequestFactory>(backend);
        const auto player = PresentPlayerSystemBuilder({account, settings, requests}).Build().player;
        cloud = std::make_shared<TournamentCloud>(
            account, requests, configuration, std::make_unique<PresentClaims>("RankedTournament", inventory, player),
            clock);
        lives = LivesSystemBuilder({lifeCycle, inventory, timeTracker, configuration}).Build().livesManager;
    }
    TournamentServices Services() const {
        return {.cloud = cloud,
                .inventory = inventory,
                .lives = lives,
                .timeTracker = timeTracker,
                .configuration = configuration};
    }
    void Hear(const std::string& answer) {
        backend->answers = {answer};
        RunToEnd(cloud->UpdateStatus({}));
    }
};

}  // namespace

TEST_F(TournamentCloudTest, SortsPlayersByTheSumOfTheirBestScores) {
    Hear(AnswerOf(20'000'000, 3600, "",
                  R"({"deviceId": "d7", "scores": {"0": 800}}, {"deviceId": "device", "scores": {"0": 500, "1": 300}},
                     {"deviceId": "d9", "scores": {"0": 400, "1": 400, "x": 9}},
                     {"deviceId": "d1", "scores": {"0": 900, "2": 100}})"));
    std::string order;
    for (const CloudScore& score : cloud->SortedOverallScores())
        order += fmt::format("{}:{} ", score.deviceId, score.score);
    EXPECT_EQ(order, "d1:1000 device:800 d9:800 d7:800 ");
    EXPECT_EQ(cloud->GetMyPosition(), 2);
    EXPECT_EQ(cloud->GetMyScore(1), 300);
    EXPECT_EQ(cloud->GetMyScore(5), 0);
    EXPECT_EQ(cloud->GetSortedLeaderboardScores(0).front().deviceId, "d1");
    Restart();
    EXPECT_EQ(cloud->GetMyOverallScore(), 800) << "also without an answer";
}

TEST_F(TournamentCloudTest, KnowsItsRankAndItsTimes) {
    EXPECT_EQ(cloud->Rank(), TournamentRank::None);
    EXPECT_FALSE(cloud->HasEnded());
    for (const auto& [id, rank] : {std::pair{19'999'999, TournamentRank::Bronze},
                                   {20'000'000, TournamentRank::Silver},
                                   {30'000'001, TournamentRank::Gold}}) {
        Hear(AnswerOf(id, 100));
        EXPECT_EQ(cloud->Rank(), rank);
    }
    EXPECT_TRUE(cloud->IsOpen() && cloud->IsActive());
    clock->Move(60);
    EXPECT_TRUE(!cloud->IsOpen() && cloud->IsActive());
    clock->Move(60);
    EXPECT_TRUE(cloud->HasEnded() && !cloud->IsActive());
}

TEST_F(TournamentCloudTest, ItsLivesFollowThePassAndTheConfigurationAtOnce) {
    const auto set = [&](int most) {
        configuration->Set(Json::Parse(fmt::format(
            R"({{"LivesConfig": {{"NotLoggedInMaxlives": 5}},
                 "TournamentConfig": {{"LifeRegenerationTime": 60, "LifeRegenerationMaxCount": {}}}}})",
            most)));
    };
    set(5);
    Tournament tournament(Services());
    tournament.StartRegeneration();
    inventory->SetAmount(InventoryItem::TournamentLife, 5, {});
    EXPECT_EQ(lives->GetRegenerationTimeLeft(InventoryItem::TournamentLife), 0);
    set(6);
    EXPECT_EQ(lives->GetRegenerationTimeLeft(InventoryItem::TournamentLife), 60);
    lives->ChangeMaxLives(8);
    EXPECT_EQ(tournament.Lives(), 8);
    set(3);
    EXPECT_EQ(tournament.LifeRegenerationMaxCount(), 8);
    lives->ChangeMaxLives(0);
    EXPECT_EQ(tournament.LifeRegenerationMaxCount(), 3);
    set(2);
    EXPECT_EQ(tournament.LifeRegenerationMaxCount(), 2);
}

TEST_F(TournamentCloudTest, EachRankPlaysTheNextSetOfLevels) {
    const Tournament tournament(Services());
    EXPECT_EQ(tournament.LevelSet(2), 0) << "he isn't in one";
    for (const auto& [id, two, three] :
         std::vector<std::array<int, 3>>{{10'000'004, 0, 0}, {20'000'004, 1, 1}, {30'000'004, 0, 2}}) {
        Hear(AnswerOf(id, 3600));
        EXPECT_EQ(tournament.LevelSet(2), two) << id;
        EXPECT_EQ(tournament.LevelSet(3), three) << id;
    }
}

// The backend gives a result once, and whoever asks again hears that it was given already.
TEST_F(TournamentCloudTest, TakesTheResultWhoseAnswerWasLost) {
    const std::string given = AnswerOf(10'000'004, 0, R"(, "presentResult": 2)");
    for (const char* lost :
         {"", R"({"returnCode": -2})", "<html>", R"({"returnCode": 0})", R"({"returnCode": 0, "presentResult": 1})"}) {
        SCOPED_TRACE(lost);
        VantrelPlayerPrefs::DeleteAll();
        Restart();
        Hear(AnswerOf(10'000'004, 0));
        backend->answers = {lost, given};
        RunToEnd(cloud->Update());
        EXPECT_FALSE(cloud->IsResultReady());
        Restart();
        RunToEnd(cloud->Update());
        EXPECT_TRUE(cloud->IsResultReady() && !cloud->WasClaimedElsewhere());
        EXPECT_EQ(inventory->Coins(), 300);
    }

    VantrelPlayerPrefs::DeleteAll();
    Restart();
    Hear(AnswerOf(10'000'004, 0, "", R"({"deviceId": "device", "scores": {"2": 500}})"));
    backend->answers = {R"({"returnCode": -18})", given};
    RunToEnd(cloud->Update());
    RunToEnd(cloud->Update());
    EXPECT_TRUE(cloud->WasClaimedElsewhere()) << "a refusal gives nothing";
    EXPECT_EQ(inventory->Coins(), 0);

    Hear(AnswerOf(10'000'005, 0));
    backend->answers = {"", given};
    RunToEnd(cloud->Update());
    inventory->AddPresent("RankedTournament/4/10000005", {{InventoryItem::Coin, 300}}, "on the other device");
    RunToEnd(cloud->Update());
    EXPECT_TRUE(cloud->WasClaimedElsewhere()) << "the request was lost, not the answer";
    EXPECT_EQ(inventory->Coins(), 300);

    const auto inNextPeriod = [](std::string answer) {
        return Text::Replace(answer, "\"periodId\": 4", "\"periodId\": 5");
    };
    Hear(inNextPeriod(AnswerOf(10'000'005, 0)));
    backend->answers = {inNextPeriod(AnswerOf(10'000'005, 0, R"(, "presentResult": 1)"))};
    RunToEnd(cloud->Update());
    EXPECT_EQ(inventory->Coins(), 600) << "a group of the same number";
}

// The game forgets the tournament when he signs out, and the backend when it has given the prize.
TEST_F(TournamentCloudTest, TakesTheResultAlsoAfterItsPlayerHasSignedOut) {
    const CloudUser ann{.cloudId = "ann"};
    account->SignIn(ann);
    settings->SetOwner("ann");
    Hear(AnswerOf(10'000'004, 0));
    RunToEnd(cloud->Update());
    for (const std::optional<CloudUser>& user : {std::optional<CloudUser>(), std::optional(ann)}) {
        account->SignIn(user);
        Hear(AnswerOf(0, 100));
    }
    backend->answers = {AnswerOf(10'000'004, 0, R"(, "presentResult": 2)")};
    RunToEnd(cloud->Update());
    EXPECT_EQ(inventory->Coins(), 300);
}

TEST_F(TournamentCloudTest, WaitsForNoPrizeThatTheBackendRefusesForEver) {
    account->SignIn(CloudUser{.cloudId = "ann"});
    settings->SetOwner("ann");
    Hear(AnswerOf(10'000'004, 0));
    RunToEnd(cloud->Update());
    Hear(AnswerOf(0, 100));
    EXPECT_TRUE(cloud->IsJoined());
    backend->answers = {R"({"returnCode": -9})"};
    RunToEnd(cloud->Update());
    EXPECT_FALSE(cloud->IsJoined()) << "he could join no other tournament";
    Hear(AnswerOf(0, 100));
    EXPECT_FALSE(cloud->IsJoined());
}

// The tournament ends while the map still asks for the scores.
TEST_F(TournamentCloudTest, AsksForTheResultAfterTheLastScores) {
    Hear(AnswerOf(10'000'004, 100));
    backend->isSlow = true;
    const auto refresh = Fiber::Run(cloud->Update());
    clock->Move(200);
    ASSERT_TRUE(cloud->HasEnded());
    const auto end = Fiber::Run(cloud->Update());
    backend->answers = {AnswerOf(10'000'004, 0), AnswerOf(10'000'004, 0, R"(, "presentResult": 1)")};
    backend->isSlow = false;
    for (int i = 0; i < 10; ++i) scene.Frame(0.02f);
    EXPECT_TRUE(end->IsTerminated() && cloud->IsResultReady());
}

TEST_F(TournamentCloudTest, PaysForASeatOnce) {
    int paid = 0;
    const auto count = [&] { ++paid; };
    auto seatTaken = cloud->seatTaken.Subscribe(count);
    const EnumeratorResult<int> returnCode;
    backend->answers = {""};
    RunToEnd(cloud->Join(TournamentRank::Bronze, returnCode));
    EXPECT_LT(returnCode, 0);
    EXPECT_EQ(paid, 0);
    Restart();
    seatTaken = cloud->seatTaken.Subscribe(count);
    Hear(AnswerOf(10'000'004, 100));
    EXPECT_EQ(paid, 1) << "the backend had heard it";
    Hear(AnswerOf(10'000'004, 100));
    EXPECT_EQ(paid, 1);

    account->user = CloudUser{.cloudId = "ann"};
    for (const char* asker : {"player ann", "player bob"}) {  // as older games have noted them
        VantrelPlayerPrefs::SetSecuredString("TournamentManagerJoining", asker);
        Hear(AnswerOf(10'000'004, 100));
        EXPECT_EQ(paid, 2) << asker;
    }
}

TEST_F(TournamentCloudTest, WaitsForTheGameOfWhoHasSignedIn) {
    settings->SetOwner("ann");
    account->user = CloudUser{.cloudId = "ben"};
    backend->answers = {AnswerOf(10'000'004, 100)};
    RunToEnd(cloud->Join(TournamentRank::Bronze, {}));
    EXPECT_FALSE(cloud->IsJoined()) << "ann would pay";

    int paid = 0;
    const auto seatTaken = cloud->seatTaken.Subscribe([&] { ++paid; });
    VantrelPlayerPrefs::SetSecuredString("TournamentManagerJoining", "player ben");  // he had joined before she came
    Hear(AnswerOf(10'000'004, 0));
    RunToEnd(cloud->Update());
    EXPECT_EQ(inventory->Coins(), 0) << "ann would get his prize";
    EXPECT_EQ(paid, 0) << "ann would pay";
    settings->SetOwner("ben");
    Hear(AnswerOf(10'000'004, 0));
    backend->answers = {AnswerOf(10'000'004, 0, R"(, "presentResult": 1)")};
    RunToEnd(cloud->Update());
    EXPECT_EQ(inventory->Coins(), 300);
    EXPECT_EQ(paid, 1);
}

TEST_F(TournamentCloudTest, SendsABetterScoreUntilItIsHeard) {
    const std::string own = R"({"deviceId": "device", "scores": {"2": 500}})";
    Hear(AnswerOf(10'000'004, 100, "", own));
    backend->heard.clear();
    const EnumeratorResult<int> returnCode;
    const auto submit = [&](const std::string& answer) {
        backend->answers = {answer};
        RunToEnd(cloud->SubmitKeptScore(returnCode));
        return cloud->HasKeptScore();
    };
    cloud->KeepScore(2, 500);
    EXPECT_FALSE(submit("{}"));
    EXPECT_TRUE(backend->heard.empty()) << "it isn't better";
    cloud->KeepScore(2, 600);
    EXPECT_TRUE(submit(""));
    EXPECT_LT(returnCode, 0);
    EXPECT_TRUE(submit(R"({"returnCode": -18})")) << "refused while it runs";
    clock->Move(200);
    for (const char* trouble : {R"({"returnCode": -1})", "<html>", R"({"returnCode": 0})"}) {
        EXPECT_TRUE(submit(trouble)) << trouble;
        EXPECT_LT(returnCode, 0);
    }
    EXPECT_FALSE(submit(R"({"returnCode": -18})")) << "too late, which keeps nobody from his prize";
    EXPECT_EQ(returnCode, 0);
    cloud->KeepScore(2, 700);
    clock->Move(3600);
    EXPECT_TRUE(submit(R"({"returnCode": -10000})")) << "without a connection there is no prize, either";
    EXPECT_FALSE(submit(R"({"returnCode": -1})")) << "and neither does trouble that never ends";
    EXPECT_EQ(returnCode, 0);
    cloud->KeepScore(2, 700);
    EXPECT_FALSE(submit(R"({"returnCode": -404})"));
    EXPECT_FALSE(cloud->IsValid()) << "nobody knows that tournament any more";
}

TEST_F(TournamentCloudTest, BelongsToWhoeverJoinedIt) {
    Hear(AnswerOf(10'000'004, 100, "", R"({"deviceId": "device", "scores": {"0": 500}})"));
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_TRUE(cloud->IsJoined()) << "he had begun before he signed in";
    Hear(AnswerOf(10'000'004, 100, "", R"({"userId": "me", "deviceId": "device", "scores": {"0": 500}})"));
    EXPECT_EQ(cloud->GetMyScore(0), 500);
    account->SignIn(CloudUser{.cloudId = "friend"});
    EXPECT_FALSE(cloud->IsJoined());
}

TEST_F(TournamentCloudTest, KeepsAScoreForItsPlayerWhileAnotherOneIsThere) {
    const auto joined = [](int id, const char* player) {
        return AnswerOf(id, 100, "", fmt::format(R"({{"userId": "{}", "scores": {{"0": 500}}}})", player));
    };
    const auto submit = [&](const std::deque<std::string>& answers) {
        backend->heard.clear();
        backend->answers = answers;
        RunToEnd(cloud->SubmitKeptScore({}));
        return fmt::format("{}", fmt::join(backend->heard, " "));
    };
    account->SignIn(CloudUser{.cloudId = "me"});
    Hear(joined(10'000'004, "me"));
    cloud->KeepScore(0, 900);
    account->SignIn(std::nullopt);
    EXPECT_FALSE(cloud->HasKeptScore());
    account->SignIn(CloudUser{.cloudId = "friend"});
    Hear(joined(10'000'005, "friend"));
    EXPECT_FALSE(cloud->HasKeptScore());
    cloud->Forget();

    account->SignIn(CloudUser{.cloudId = "me"});
    Restart();
    EXPECT_EQ(submit({""}), "status") << "without a connection";
    EXPECT_TRUE(cloud->HasKeptScore());
    EXPECT_EQ(submit({joined(10'000'004, "me"), joined(10'000'004, "me")}), "status submit");
    EXPECT_FALSE(cloud->HasKeptScore());

    cloud->KeepScore(0, 900);
    account->SignIn(CloudUser{.cloudId = "friend"});
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(submit({joined(10'000'007, "me")}), "status") << "the next tournament has nothing to do with it";
    EXPECT_FALSE(cloud->HasKeptScore());
}

TEST(TicketShop, SavesInStepsOfFivePercent) {
    for (const auto& [best, worst, text] :
         {std::tuple{0.75, 1.0, "25"}, {0.63, 1.0, "35"}, {0.62, 1.0, "40"}, {0.875, 1.0, "10"}})
        EXPECT_EQ(MakeNiceDiscountNumber(1 - best / worst), text) << best;
}
