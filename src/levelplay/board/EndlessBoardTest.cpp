#include "levelplay/board/EndlessBoard.h"

#include <set>

#include "levelplay/session/LevelTest.h"

namespace {

struct EndlessBoardTest : LevelTest {
    std::shared_ptr<EndlessLevel> level = Resources::Load<EndlessLevel>("EndlessChallenge/Climb");
};

// The number of tiles that hang on the top row.
std::size_t Held(GameBoard& board) {
    std::vector<int> reached;
    std::set<int> seen;
    for (const int tile : board.OccupiedTileIndexes()) {
        if (board.TileIndexIsAtTop(tile) && seen.insert(tile).second) reached.push_back(tile);
    }
    for (std::size_t i = 0; i < reached.size(); ++i) {
        for (const int next : board.Topology().AllValidNeighbours(reached[i])) {
            if (board.IsTileOccupied(next) && seen.insert(next).second) reached.push_back(next);
        }
    }
    return seen.size();
}

}  // namespace

// Whatever the player does, there is always more, and nothing of it hangs in the air.
TEST_F(EndlessBoardTest, GrowsWithoutAJumpAndNeverFallsApart) {
    LevelRun run(level);
    GameBoard& board = run.Board();
    EXPECT_EQ(board.TotalRows(), 32);
    float lowestOnScreen = 0;
    const auto lowest = [&] { return board.GetLowestPiece()->Owner().Position().y; };
    // When this event is raised, the board has been lifted, but its pieces haven't been moved down yet.
    const Subscription moved =
        board.MovedDown.Subscribe([&](float way) { lowestOnScreen = lowest() - way * board.Root().LocalScale().y; });
    int growths = 0, rows = 0;
    for (int shot = 0; shot < 60 && run.Session().SessionState() != LevelSessionState::NoMoreMoves; ++shot) {
        run.Session().BallQueue().ModifyBallsLeft(1, false);
        const int before = board.TotalRows();
        lowestOnScreen = 0;
        ASSERT_TRUE(run.Shoot(static_cast<float>(40 + (shot * 37) % 100)));
        EXPECT_EQ(Held(board), board.OccupiedTileIndexes().size());
        EXPECT_GE(board.GetNumberOfRowsClearedByPlayer(), rows - 1) << "a ball may lie lower than the row before";
        rows = board.GetNumberOfRowsClearedByPlayer();
        if (board.TotalRows() == before) continue;
        ++growths;
        EXPECT_EQ(board.TotalRows(), before + 32);
        EXPECT_NEAR(lowest(), lowestOnScreen, 2);
    }
    EXPECT_GT(growths, 0);
}

TEST_F(EndlessBoardTest, RefusesBlocksThatWouldNotHoldTogether) {
    const auto problemWith = [&](const char* rows) -> std::string {
        EndlessLevel broken;
        broken.moves = level->moves;
        broken.starThresholds = level->starThresholds;
        broken.spawnInfos = level->spawnInfos;
        broken.legend = level->legend;
        broken.endlessLevelBlocksEasy = level->endlessLevelBlocksEasy;
        broken.endlessLevelBlocksMedium = level->endlessLevelBlocksMedium;
        broken.endlessLevelBlocksHard = {{.rows = {rows}}};
        try {
            broken.Loaded();
            return {};
        } catch (const std::exception& error) {
            return error.what();
        }
    };
    EXPECT_THAT(problemWith("0 0 0 0 0 . 0 0 0 0 0 0\n K 0 0 0 0 0 0 0 0 0 0"), testing::HasSubstr("is full"));
    EXPECT_THAT(problemWith("0 0 0 0 0 0 0 0 0 0 0 K"), testing::HasSubstr("last row"));
    EXPECT_THAT(problemWith("0 0 0 0 0 0 0 0 0 0 0 0\n 0 0 0 0 0 0 0 0 0 0 0"), testing::HasSubstr("nobody to save"));
    EXPECT_EQ(problemWith("0 0 0 0 0 0 0 0 0 0 0 0\n K . . . . . . . . . ."), "");
}
