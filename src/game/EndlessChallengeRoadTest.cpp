// The endless challenge with the peer: runs that count though the game is closed, and a ranking that who begins offline
// joins later.
#include <gmock/gmock.h>

#include "cloud/client/CloudRequest.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "game/OnlineTest.h"
#include "inventory/CurrencyOverlay.h"
#include "levelplay/screen/GameView.h"
#include "levels/IMainProgression.h"
#include "liveops/endless/EndlessChallenge.h"
#include "liveops/endless/climb/PlayFlow.h"
#include "liveops/endless/climb/Views.h"
#include "liveops/features/IFeatureManager.h"

namespace {

struct EndlessChallengeRoadTest : OnlineTest {
    EndlessChallengeRoadTest() {
        Files::Write(folder / "peer/features.json", R"([{"id": "climb-1", "type": "endless-challenge", "startsIn": -60,
            "endsIn": 172800, "metaVersion": 1, "meta": {"EndlessChallengeCheckpoints": [
                {"PositionAtRow": 20, "InventoryBonuses": [{"Type": "Coin", "Amount": -5}]}, {"PositionAtRow": 10},
                {"PositionAtRow": 10}, {"PositionAtRow": -4}]}}])");
    }
    static std::shared_ptr<EndlessChallengeHandler> Begin(QuietGame& game) {
        game.Get<IMainProgression>()->Developer_CompleteLevels(40, 1, false);
        const auto challenge = game.Get<EndlessChallengeHandler>();
        EXPECT_TRUE(game.Await([&] {
            game.Get<ICloudSynchronizableDataDistributor>()->Deliver();  // as the map does
            return challenge->ShouldActivateEndlessChallenge();
        }));
        challenge->ActivateEndlessChallenge();
        return challenge;
    }
    // The player's own place, and how many there are.
    static std::pair<int, int> Standing(QuietGame& game) {
        std::pair<int, int> standing;
        const auto fiber = Fiber::Run(game.Get<EndlessChallengeHandler>()->TryShowLeaderboard(false, {}));
        EXPECT_TRUE(game.Await([&] {
            auto* view = UIViewManager::Instance().FindView<EndlessChallengeLeaderboardView>();
            if (view && !view->IsClosing()) {
                const auto standings = view->NeedParameter<EndlessChallengeStandings>(0);
                standing.second = static_cast<int>(standings.all.size());
                for (int i = 0; i < standing.second; ++i) {
                    if (standings.all[static_cast<std::size_t>(i)].isOwn) standing.first = i + 1;
                }
                view->Close(0);
            }
            return fiber->IsTerminated();
        }));
        return standing;
    }
};

}  // namespace

TEST_F(EndlessChallengeRoadTest, KeepsTheBestRowOfWhoClosesTheGame) {
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignIn();
        const auto challenge = Begin(phone);
        challenge->TrySetHighestRow(2000);
        challenge->TrySetHighestRow(7);
        phone.Synchronize();
        phone.Kill();
    }
    QuietGame tablet = Start("tablet", "Ida Holm");
    tablet.SignIn();
    tablet.Synchronize();
    const auto challenge = tablet.Get<EndlessChallengeHandler>();
    EXPECT_TRUE(challenge->IsEndlessChallengeActive());
    EXPECT_EQ(challenge->HighestRow(), 2000);
    EXPECT_EQ(challenge->AllTimeHighestRow(), 2000);
    const auto [own, all] = Standing(tablet);
    EXPECT_EQ(own, 1);
    EXPECT_GT(all, 1);
}

TEST_F(EndlessChallengeRoadTest, JoinsLaterWhenThereWasNoConnection) {
    QuietGame phone = Start("phone", "Ida Holm");
    peer->Provoke(Trouble::Refusal("/game/v1/generic-tournament/join", -1));
    Begin(phone);
    phone.Frames(30);
    EXPECT_GT(Standing(phone).first, 0);
}

TEST_F(EndlessChallengeRoadTest, CountsOnFromCheckpointToCheckpoint) {
    Files::Write(folder / "peer/features.json", R"([{"id": "climb-1", "type": "endless-challenge", "startsIn": -60,
        "endsIn": 172800, "metaVersion": 1, "meta": {"EndlessChallengeCheckpoints": [
            {"PositionAtRow": 2, "InventoryBonuses": [{"Type": "Coin", "Amount": 10}]}]}}])");
    QuietGame game = Start("phone", "Ida Holm");
    const auto challenge = Begin(game);
    const int before = game.Coins();
    game.Get<IFlowStack>()->Push(
        std::make_shared<EndlessChallengePlayFlow>(challenge, LevelProxy("EndlessChallenge", {0})));
    ASSERT_TRUE(
        game.Play("await LevelStartView\nseconds 1\ntap LevelStartDialog_instance/Play\nawait GameView\nseconds 7"));
    // One shot reaches two of them, or more.
    GameBoard& board = UIViewManager::Instance().FindView<GameView>()->Session().Turn().Board();
    const int rows = board.TotalRows();
    for (Piece* piece : board.GetAllPiecesOnBoard()) {
        if (board.Topology().GetCoordFromIndex(piece->TileIndex()).y >= rows - 5) board.DespawnPiece(*piece);
    }
    ASSERT_TRUE(game.Play("tap -200 100"));
    std::vector<int> shown;
    for (int frame = 0; frame < 1200; ++frame) {
        game.Frames(1);
        const auto* bar = UIViewManager::Instance().FindOverlay<CurrencyOverlay>();
        if (bar) shown.push_back(std::stoi(bar->coinButton->Owner().Find("Amount")->Need<UILabel>().Text()));
    }
    ASSERT_FALSE(shown.empty());
    EXPECT_GE(game.Coins(), before + 20);
    EXPECT_EQ(shown.front(), before);
    EXPECT_EQ(shown.back(), game.Coins());
    EXPECT_TRUE(std::ranges::is_sorted(shown));
}

// Rosa has signed in on Ida's phone, but her own game needs a newer version.
TEST_F(EndlessChallengeRoadTest, LeavesNobodyElseHerRows) {
    {
        QuietGame phone = Start("phone", "Ida Holm");
        phone.SignIn();
        Begin(phone)->TrySetHighestRow(2000);
        phone.Synchronize();
        phone.SignOut();
        EXPECT_EQ(Standing(phone).first, 0) << "whoever signs in next would get that place";
    }
    QuietGame phone = Start("phone", "Rosa Marino");
    peer->Provoke({.path = "/game/v1/user-settings/get",
                   .isServed = false,
                   .changes = JsonTable{{"returnCode", ReturnCode::Incompatible}, {"minCompatibleVersion", "99.0.0"}}});
    phone.SignIn();
    peer->ForgetRequests();
    EXPECT_EQ(Standing(phone), std::pair(0, 0));
    EXPECT_THAT(peer->Paths(), testing::Not(testing::Contains(testing::HasSubstr("tournament"))));
}
