#include "liveops/endless/EndlessChallenge.h"

#include "engine/assets/Resources.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelRun.h"
#include "liveops/EventFixture.h"
#include "liveops/endless/climb/Checkpoints.h"
#include "runtime/Random.h"

// After the last checkpoint the list begins again, with the same distances.
TEST(EndlessCheckpoints, AreRepeatedForEver) {
    const std::vector<EndlessChallengeCheckpointData> checkpoints{{5}, {12}, {20}};
    std::string rows;
    for (int i = 0; i < 9; ++i)
        rows += std::to_string(EndlessChallengeGameBoard::RowOfCheckpoint(checkpoints, i)) + " ";
    EXPECT_EQ(rows, "5 12 20 25 32 40 45 52 60 ");
}

namespace {

// Ten coins at every second row.
struct EndlessChallengeTest : EventFixture {
    EndlessChallengeTest() : EventFixture(R"({"EndlessChallengeConfig": {"IsActive": true}})") {
        RegisterEndlessChallengeTypes();
        PieceDatabase::UseWithoutPictures();
        GlobalRandom::Seed(1);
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
            .features = features, .progression = progression, .configuration = configuration, .inventory = inventory});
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
