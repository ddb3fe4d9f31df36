#include "levelplay/cannon/GameBallQueue.h"

#include "levelplay/session/LevelTest.h"

namespace {

class GameBallQueueTest : public LevelTest {
protected:
    static std::string Balls(LevelRun& run) {
        const GameBallQueue& queue = run.Session().BallQueue();
        std::string text;
        for (const PieceId& id : {queue.NextPieceToShoot, queue.QueuedPiece, queue.SecondQueuedPiece})
            text += id.IsEmpty() ? '-' : id.matchFlag.Text()[0];
        return text;
    }
};

TEST_F(GameBallQueueTest, BallsComeInTheirOrderAndCanBeSwapped) {
    LevelRun run(MakeLevel("r b g y . . . . . . . .", "Red Blue Green Yellow Red"));
    GameBallQueue& queue = run.Session().BallQueue();
    EXPECT_EQ(Balls(run), "RB-");
    queue.SwapQueuedPieces();
    EXPECT_EQ(Balls(run), "BR-");

    // With a third slot all three balls take turns, but only as long as there are three.
    queue.ActivateTripleQueue();
    EXPECT_EQ(Balls(run), "BRG");
    queue.SwapQueuedPieces();
    EXPECT_EQ(Balls(run), "RGB");
    queue.SetBallsLeft(2);
    queue.SwapQueuedPieces();
    EXPECT_EQ(Balls(run), "GRB");
    queue.SetBallsLeft(1);
    queue.SwapQueuedPieces();
    EXPECT_EQ(Balls(run), "GRB");

    queue.StealBalls(2);
    EXPECT_EQ(queue.BallsLeft(), 0);
    queue.PutInQueue();
    EXPECT_TRUE(queue.NextPieceToShoot.IsEmpty());
}

// Levels are made for their first balls, so a gift of more balls must not replace any of these.
TEST_F(GameBallQueueTest, MoreBallsLeaveTheFirstOnesInTheirOrder) {
    LevelRun run(MakeLevel("r b g y . . . . . . . .", "Red Blue Green Yellow Red"));
    GameBallQueue& queue = run.Session().BallQueue();
    queue.ModifyBallsLeft(2, false);
    for (const char* balls : {"RB-", "BG-", "GY-", "YR-"}) {
        EXPECT_EQ(Balls(run), balls);
        queue.PutInQueue();
    }
}

TEST_F(GameBallQueueTest, AThirdPlaceThatIsGivenAnewStays) {
    LevelRun run(MakeLevel("r . . . . . . . . . . .", "Red Red"));
    GameBallQueue& queue = run.Session().BallQueue();
    queue.ActivateTripleQueue();
    queue.DeactivateTripleQueue();
    queue.ActivateTripleQueue();
    ASSERT_TRUE(ShootAt(run, 10));
    EXPECT_TRUE(queue.HasTripleQueue);
    queue.DeactivateTripleQueue();
    ASSERT_TRUE(ShootAt(run, 8));
    EXPECT_FALSE(queue.HasTripleQueue);
}

TEST_F(GameBallQueueTest, AColourThatLeftTheBoardLeavesTheQueue) {
    LevelRun run(MakeLevel("r . . . . B B . . . . .", "Blue Blue Blue"));
    int changes = 0;
    const Subscription changed = run.Session().BallQueue().NonMatchingBallChanged.Subscribe([&] { ++changes; });
    ASSERT_TRUE(ShootAt(run, 18));
    EXPECT_EQ(Balls(run), "RR-");
    EXPECT_EQ(changes, 1);
}

TEST_F(GameBallQueueTest, TheNewColourCanBeReached) {
    const auto level = MakeLevel("G r . . . . . . . . . .\nR . . . . . . . . . .", "Blue Blue");
    level->moves = 100;
    LevelRun run(level);
    GameBallQueue& queue = run.Session().BallQueue();
    for (int i = 0; i < 20; ++i) {
        queue.QueuedPiece = {"NormalPiece", "Blue"};
        queue.PutInQueue();
        EXPECT_EQ(queue.NextPieceToShoot.matchFlag, MatchFlag::Red);
    }
}

TEST_F(GameBallQueueTest, OnlyColoursNearTheBottomAreDrawnWhereALevelWantsThat) {
    const auto level = MakeLevel("r B . . . . . . . . . .", "Red Red");
    level->spawnExistingColorsOnly = true;
    level->moves = 100;
    LevelRun run(level);
    for (int i = 0; i < 50; ++i) {
        run.Session().BallQueue().PutInQueue();
        EXPECT_THAT(run.Session().BallQueue().QueuedPiece.matchFlag.Text(), testing::AnyOf("Red", "Blue"));
    }
}

}  // namespace
