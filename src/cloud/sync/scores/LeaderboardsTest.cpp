#include "cloud/sync/Leaderboards.h"

#include <gtest/gtest.h>

#include "cloud/sync/PretendAccount.h"
#include "cloud/sync/PretendSynchronizer.h"
#include "cloud/sync/PuzzleCloudSystemBuilder.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/scene/Scene.h"
#include "runtime/Fiber.h"
#include "runtime/LocalStorage.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct ScoringAccount final : PretendAccount {
    ScoringAccount() { user.reset(), device.reset(); }

    void SignIn(std::optional<CloudUser> changed) {
        user = std::move(changed);
        userChanged.Raise(user);
    }
};

// Answers when the test says so.
struct ScoreBackend final : ICloudRequestRunner {
    explicit ScoreBackend(std::shared_ptr<ScoringAccount> account) : account(std::move(account)) {}
    std::shared_ptr<ScoringAccount> account;
    std::string heard, answer;
    std::string CurrentUser() const override { return account->user ? account->user->cloudId : ""; }
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        const Json& score = request->parameters["score"];
        heard += score.IsNull() ? "get " : score["leaderboard"].ToText() + ":" + score["score"].ToText() + " ";
        while (answer.empty()) co_yield NextFrame{};
        request->Answer(std::exchange(answer, {}));
    }
};

struct LeaderboardsTest : testing::Test {
    Scene scene;
    std::shared_ptr<ScoringAccount> account = std::make_shared<ScoringAccount>();
    std::shared_ptr<ScoreBackend> backend = std::make_shared<ScoreBackend>(account);
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<PresentPlayer> player = std::make_shared<PresentPlayer>(account, settings);
    std::shared_ptr<PretendSynchronizer> synchronizer;
    std::shared_ptr<ILeaderboards> leaderboards;

    LeaderboardsTest() { Restart(); }
    void Restart() {
        synchronizer = std::make_shared<PretendSynchronizer>();
        leaderboards =
            PuzzleCloudSystemBuilder({account, std::make_shared<RequestFactory>(backend), player, synchronizer})
                .Build()
                .leaderboards;
    }
    // What is sent until nothing moves any more.
    std::string Hear(std::string answer = {}) {
        backend->answer = std::move(answer);
        for (int i = 0; i < 5; ++i) scene.Frame(0.1f);
        return std::exchange(backend->heard, {});
    }
    void Receive(const std::string& answer) {
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(leaderboards->UpdateCachedCloudScoresCr(7));
        backend->answer = answer;
        fiber.StepUntilTerminated();
        backend->heard.clear();
    }
    std::string List() const {
        std::string text;
        for (const CloudScore& score : leaderboards->GetCachedCloudScores(7).value_or(std::vector<CloudScore>()))
            text += score.userId + " " + std::to_string(score.score) + ", ";
        return text;
    }
};

const std::string done = R"({"returnCode":0})";

}  // namespace

TEST_F(LeaderboardsTest, PlaceThePlayerAmongHisFriends) {
    settings->SetOwner("me");
    account->SignIn(CloudUser{.cloudId = "me"});
    Receive(R"({"returnCode":0,"scores":{"7":[{"score":500,"userId":"ann"},{"score":300,"userId":"bob"}],"x":[]}})");
    leaderboards->SubmitScore(400, 7);
    EXPECT_EQ(leaderboards->GetPlacement(7), 2);
    EXPECT_EQ(Hear(done), "7:400 ");
    leaderboards->SubmitScore(400, 7);
    EXPECT_EQ(Hear(done), "");
    leaderboards->SubmitScore(600, 7);
    EXPECT_EQ(leaderboards->GetPlacement(7), 1);
    EXPECT_EQ(Hear(), "7:600 ");

    // The list comes before the backend has taken the score in.
    backend->answer.clear();
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(leaderboards->UpdateCachedCloudScoresCr(7));
    backend->answer =
        R"({"returnCode":0,"scores":{"7":[{"score":300,"userId":"bob"},{"score":700,"userId":"ann"},{"score":400,"userId":"me"}]}})";
    fiber.StepUntilTerminated();
    EXPECT_EQ(List(), "ann 700, me 600, bob 300, ");
    EXPECT_EQ(leaderboards->GetFirstFriendScoreBetterThan(600, 7)->userId, "ann");
    EXPECT_FALSE(leaderboards->GetFirstFriendScoreBetterThan(700, 7));
    Restart();
    EXPECT_EQ(List(), "ann 700, me 600, bob 300, ");
    account->SignIn({});
    EXPECT_EQ(List(), "");
    EXPECT_EQ(leaderboards->GetBestScore(7), 600);
}

TEST_F(LeaderboardsTest, SendEachScoreUntilItIsHeard) {
    leaderboards->SubmitScore(100, 7);
    leaderboards->SubmitScore(50, 8);
    EXPECT_EQ(Hear(), "") << "nobody is signed in";
    Restart();
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(Hear(R"({"returnCode":-10000})"), "7:100 ") << "without a connection the rest can wait";
    leaderboards->SubmitScore(200, 7);
    EXPECT_EQ(Hear(), "7:200 ");
    leaderboards->SubmitScore(300, 7);
    EXPECT_EQ(Hear(done), "7:300 ") << "the newer one, after the answer to the older";
    EXPECT_EQ(Hear(R"({"returnCode":-9})"), "8:50 ") << "a refusal is an answer";
    EXPECT_EQ(Hear(done), "");
    leaderboards->SubmitScore(250, 7);
    EXPECT_EQ(Hear(done), "");

    leaderboards->SubmitScore(400, 7);
    EXPECT_EQ(Hear(), "7:400 ");
    account->SignIn(CloudUser{.cloudId = "another"});
    EXPECT_EQ(Hear(done), "") << "he didn't make it";
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(Hear(done), "7:400 ");
}

TEST_F(LeaderboardsTest, SendAllAgainForWhoWasForgotten) {
    leaderboards->SubmitScore(100, 7);
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(Hear(done), "7:100 ");
    account->SignIn(CloudUser{.cloudId = "newMe", .firstId = "me"});
    EXPECT_EQ(Hear(done), "7:100 ");
    account->SignIn(CloudUser{.cloudId = "another"});
    EXPECT_EQ(Hear(done), "");
}

TEST_F(LeaderboardsTest, LoseNoScoreWithWhichTheBackendHasHadTrouble) {
    const std::string trouble = R"({"returnCode":-2})", page = "<html>Be patient!</html>";
    account->SignIn(CloudUser{.cloudId = "me"});
    leaderboards->SubmitScore(100, 7);
    leaderboards->SubmitScore(50, 8);
    EXPECT_EQ(Hear(trouble), "7:100 8:50 ") << "the next one may fare better";
    leaderboards->SubmitScore(200, 7);
    EXPECT_EQ(Hear(page), "7:200 ") << "a better one doesn't wait";
    EXPECT_EQ(Hear(done), "") << "the others do";
    Fiber::Run(synchronizer->entries.back()->RunSynchronization({}));
    EXPECT_EQ(Hear(done), "8:50 ");
}

TEST_F(LeaderboardsTest, LeaveABackendInPeaceThatHasTroubleWithAllScores) {
    for (int level = 1; level < 6; ++level) leaderboards->SubmitScore(100, level);
    account->SignIn(CloudUser{.cloudId = "me"});
    const auto hearTroubles = [this] {
        std::string heard;
        for (int i = 0; i < 9; ++i) heard += Hear(R"({"returnCode":-1})");
        return heard;
    };
    EXPECT_EQ(hearTroubles(), "1:100 2:100 3:100 ");
    const auto synchronize = [this] { return Fiber::Run(synchronizer->entries.back()->RunSynchronization({})); };
    EXPECT_TRUE(synchronize()->IsTerminated()) << "the map waits for the end of a run";
    EXPECT_EQ(hearTroubles(), "4:100 5:100 ") << "the others have their turn";
    synchronize();
    EXPECT_EQ(Hear(done) + Hear(done) + Hear(done) + Hear(done) + Hear(done), "1:100 2:100 3:100 4:100 5:100 ");
}

TEST_F(LeaderboardsTest, WhoSignsOutTakesHisScoresAlong) {
    leaderboards->SubmitScore(100, 7);
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(Hear(R"({"returnCode":-10000})"), "7:100 ");
    Fiber::Run(account->leaving.InvokeAll());
    EXPECT_EQ(Hear(done), "7:100 ");
    account->SignIn({});
    account->SignIn(CloudUser{.cloudId = "another"});
    EXPECT_EQ(Hear(done), "");
    leaderboards->SubmitScore(60, 7);
    EXPECT_EQ(Hear(done), "7:60 ") << "less than the other one had, but his best";
    EXPECT_EQ(List(), "another 60, ");

    // He leaves while his scores are being sent.
    leaderboards->SubmitScore(70, 7);
    leaderboards->SubmitScore(80, 8);
    EXPECT_EQ(Hear(), "7:70 ");
    const auto farewell = Fiber::Run(account->leaving.InvokeAll());
    EXPECT_EQ(Hear(done), "8:80 ");
    EXPECT_FALSE(farewell->IsTerminated()) << "the next player would get the second one";
    EXPECT_EQ(Hear(done), "");
    EXPECT_TRUE(farewell->IsTerminated());
}

TEST_F(LeaderboardsTest, WhatIsWonWhileSignedOutWaitsForWhoseGameItIs) {
    settings->SetOwner("me");
    leaderboards->SubmitScore(500, 7);
    account->SignIn(CloudUser{.cloudId = "another"});
    Receive(R"({"returnCode":0,"scores":{"7":[{"score":300,"userId":"another"}]}})");
    EXPECT_EQ(List(), "another 300, ");
    account->SignIn({});  // he has seen whose game this is, and leaves it
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(Hear(done), "7:500 ");

    account->SignIn({});
    leaderboards->SubmitScore(600, 7);
    account->SignIn(CloudUser{.cloudId = "another"});
    settings->SetOwner("another");
    EXPECT_EQ(leaderboards->GetBestScore(7), 0);
    leaderboards->SubmitScore(350, 7);
    EXPECT_EQ(Hear(done), "7:350 ");
    Restart();
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(Hear(done), "7:600 ");

    // He deletes his account before the last one is sent. The game is the next player's, with all that is in it.
    settings->SetOwner("me");
    account->SignIn({});
    leaderboards->SubmitScore(700, 7);
    settings->ForgetPlayer("me");
    EXPECT_EQ(leaderboards->GetBestScore(7), 700);
    account->SignIn(CloudUser{.cloudId = "new"});
    EXPECT_EQ(Hear(done), "7:700 ");
}

TEST_F(LeaderboardsTest, FindWhatOlderGamesHaveStored) {
    PlayerPrefsSignedString("LeaderboardManager", "LocalScores").Save(R"({"7":{"l":7,"s":500,"v":0,"sc":false},
        "8":{"l":8,"s":80,"v":0,"sc":false,"p":"me"}, "9":{"l":9,"s":90,"v":0,"sc":false,"p":"another"}})");
    Restart();
    settings->SetOwner("me");
    for (const auto& [leaderboard, best] : {std::pair(7, 500), {8, 80}, {9, 0}})
        EXPECT_EQ(leaderboards->GetBestScore(leaderboard), best);
    leaderboards->SubmitScore(600, 7);
    account->SignIn(CloudUser{.cloudId = "me"});
    EXPECT_EQ(Hear(done), "7:600 8:80 ");
}

// Another device of the player has done better.
TEST_F(LeaderboardsTest, SendNothingForAWorseScore) {
    account->SignIn(CloudUser{.cloudId = "me"});
    Receive(R"({"returnCode":0,"scores":{"7":[{"score":500,"userId":"me"}]}})");
    leaderboards->SubmitScore(400, 7);
    leaderboards->SubmitScore(100, 8);
    EXPECT_EQ(Hear(done), "8:100 ");
}
