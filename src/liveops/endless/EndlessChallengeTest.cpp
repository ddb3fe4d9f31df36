#include "liveops/endless/EndlessChallenge.h"

#include "engine/assets/Resources.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/flow/PretendPlayFlow.h"
#include "levelplay/session/LevelRun.h"
#include "liveops/EventFixture.h"
#include "liveops/endless/climb/Checkpoints.h"
#include "liveops/endless/climb/PlayFlow.h"

// After the last checkpoint the list begins again, with the same distances.
TEST(EndlessCheckpoints, AreRepeatedForEver) {
    const std::vector<EndlessChallengeCheckpointData> checkpoints{{5}, {12}, {20}};
    std::string rows;
    for (int i = 0; i < 9; ++i)
        rows += std::to_string(EndlessChallengeGameBoard::RowOfCheckpoint(checkpoints, i)) + " ";
    EXPECT_EQ(rows, "5 12 20 25 32 40 45 52 60 ");
}

namespace {

struct NoBackend final : ICloudRequestRunner {
    Routine ExecuteRequest(std::shared_ptr<ICloudRequest>) override { return {}; }
};

// Runs that are over at once.
struct ShortRuns final : IPlayFlowFactory {
    int count = 0;
    std::shared_ptr<ICorePlayFlow> CreateCorePlayFlow(LevelProxy level, std::shared_ptr<IPlayFlowContext>) override {
        ++count;
        const auto flow = std::make_shared<PretendPlayFlow>(level);
        flow->last = std::make_shared<PretendAttempt>(level, LevelEndState::Failed, 1);
        return flow;
    }
};

// Ten coins at every second row.
struct EndlessChallengeTest : EventFixture {
    EndlessChallengeTest() : EventFixture(R"({"EndlessChallengeConfig": {"IsActive": true}})") {
        PieceDatabase::UseWithoutPictures();
        LevelDatabaseCollection::Instance().Add(Resources::Load<LevelDatabase>("LevelDatabases/EndlessChallenge"));
        planned = {MakeEvent("climb", "endless-challenge", 1, R"({"EndlessChallengeCheckpoints": [
            {"PositionAtRow": 2, "InventoryBonuses": [{"Type": "Coin", "Amount": 10}]}]})")};
        Open();
        handler->ActivateFeature();
    }
    void Open() {
        handler.reset();
        StartGame();
        handler = std::make_shared<EndlessChallengeHandler>(EndlessChallengeHandler::Services{
            .features = features,
            .progression = progression,
            .configuration = configuration,
            .inventory = inventory,
            .requests = std::make_shared<RequestFactory>(std::make_shared<NoBackend>()),
            .account = account,
            .player = player,
            .analytics = analytics,
            .spinners = std::make_shared<DialogViewProvider>()});
        Register({handler});
    }
    std::shared_ptr<EndlessChallengeHandler> handler;
};

}  // namespace

TEST_F(EndlessChallengeTest, WhatIsReachedIsKeptAtOnce) {
    {
        LevelRun run(LevelProxy("EndlessChallenge", {0}),
                     {.makeBoard = [this](LevelSession& session) { return handler->MakeBoard(session); }});
        for (int shot = 0; shot < 40; ++shot) {
            run.Session().BallQueue().ModifyBallsLeft(1, false);
            ASSERT_TRUE(run.Shoot(static_cast<float>(40 + (shot * 37) % 100)));
            EXPECT_EQ(inventory->Coins(), handler->HighestRow() / 2 * 10);
        }
    }
    const int reached = handler->HighestRow();
    EXPECT_GT(reached, 3);
    VantrelPlayerPrefs::Save();  // the player closes the game during the run
    Open();
    EXPECT_EQ(handler->HighestRow(), reached);
    EXPECT_EQ(handler->AllTimeHighestRow(), reached);
    EXPECT_EQ(inventory->Coins(), reached / 2 * 10);
}

TEST_F(EndlessChallengeTest, AnotherRunBeginsOnlyWhileItCounts) {
    const auto runs = std::make_shared<ShortRuns>();
    repository->Register<IPlayFlowFactory>(runs);
    const LevelProxy level("EndlessChallenge", {0});
    LevelRun(level, {.makeBoard = [this](LevelSession& session) { return handler->MakeBoard(session); }});
    const auto fiber = Fiber::Run(std::make_shared<EndlessChallengePlayFlow>(handler, level)->Run());
    Frames(20);
    EXPECT_EQ(Close(1), "EndlessChallengeLeaderboardView");
    EXPECT_EQ(runs->count, 2);
    LetEventsEnd();  // while the player looks at the ranking
    EXPECT_EQ(Close(1), "EndlessChallengeLeaderboardView");
    EXPECT_EQ(runs->count, 2);
    EXPECT_TRUE(fiber->IsTerminated());
}

TEST_F(EndlessChallengeTest, WhoTookNoPartHearsNothingOfItsEnd) {
    EXPECT_TRUE(handler->IsEndlessChallengeActive());
    LetEventsEnd();
    EXPECT_FALSE(handler->IsEndlessChallengeActive()) << "its button goes, before he is back on the map";
    EXPECT_EQ(Ask(MakeEndlessChallengePopups(handler), "EndlessChallenge"), "");
    EXPECT_FALSE(handler->HasActiveFeature());
}

TEST_F(EndlessChallengeTest, WhoComesBackInTheNextOneHearsNoMoreOfTheLast) {
    handler->TrySetHighestRow(9);
    LetEventsEnd();
    const auto popups = MakeEndlessChallengePopups(handler);
    EXPECT_EQ(Ask(popups, "EndlessChallenge"), "EndPopup ");
    FeatureData next = MakeEvent("next", "endless-challenge", 1, R"({"EndlessChallengeCheckpoints": []})");
    next.EndUnixTime = 9000;
    Plan({next});
    EXPECT_EQ(Ask(popups, "EndlessChallenge"), "StartPopup ");
}
