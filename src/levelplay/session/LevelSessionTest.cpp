#include "levelplay/session/LevelSession.h"

#include <gmock/gmock.h>

#include "engine/assets/Resources.h"
#include "engine/EngineTypes.h"
#include "levelplay/LevelPlayTypes.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/session/LevelRun.h"
#include "levels/LevelTypes.h"
#include "presentation/PresentationTypes.h"
#include "runtime/Random.h"
#include "ui/UiTypes.h"

namespace {

std::shared_ptr<LevelAsset> MakeLevel(std::string rows, std::string first = "NormalPiece:Red NormalPiece:Red", int moves = 6) {
    auto level = std::make_shared<LevelAsset>();
    level->rows.text = std::move(rows);
    level->moves = moves;
    level->starThresholds = {1000, 2000, 3000};
    for (const char* color : {"Red", "Blue", "Green", "Yellow"}) level->spawnInfos.push_back({PieceId{"NormalPiece", color}});
    for (std::size_t start = 0; start < first.size();) {
        const auto end = std::min(first.find(' ', start), first.size());
        level->firstPieces.push_back(PieceId::FromString(first.substr(start, end - start)));
        start = end + 1;
    }
    return level;
}

class LevelSessionTest : public testing::Test {
protected:
    LevelSessionTest() {
        RegisterEngineTypes();
        RegisterUiTypes();
        RegisterPresentationTypes();
        RegisterLevelTypes();
        RegisterLevelPlayTypes();
        PieceDatabase::UseWithoutPictures();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        GlobalRandom::Seed(1);
    }
    // Where a shot would end, and the tile on which the ball would come to rest.
    static vec2 LandingOf(LevelRun& run, float degrees) {
        run.Aim(degrees);
        return run.Cannon().CurrentAimingState().Main().collisionPoints.back();
    }
};

const std::string golden = R"(
    R R B B G G B B R R Y Y
     . . . . Y Y . . r . .
    . . . . . b . . . . . .
     . . . . . . . . . . .)";

TEST_F(LevelSessionTest, AWholeLevelScoresAsTheRulesSay) {
    auto level = MakeLevel(golden, "NormalPiece:Yellow NormalPiece:Red");
    level->Loaded();
    LevelRun run(level);
    LevelSession& session = run.Session();

    // A yellow ball completes a group of three; the goal that hung on it falls, already with the new multiplier.
    EXPECT_NEAR(LandingOf(run, 90).y, -113.84f, 0.01f);
    ASSERT_TRUE(run.Shoot(90));
    EXPECT_EQ(session.Points(), 70);
    EXPECT_EQ(session.Turn().StreakMultiplier, 2);
    EXPECT_EQ(session.BallQueue().BallsLeft(), 5);
    EXPECT_EQ(session.GetGoalPiecesRemaining(), 1);
    EXPECT_EQ(session.SessionState(), LevelSessionState::Playing);

    // A red one frees the other.
    const float toTile20 = DirectionToDegrees(vec2(run.Board().GetTilePosition(20)) - vec2(0, -600));
    const vec2 landing = LandingOf(run, toTile20);
    EXPECT_NEAR(landing.x, 143.18f, 0.02f);
    EXPECT_NEAR(landing.y, -92.46f, 0.02f);
    ASSERT_TRUE(run.Shoot(toTile20));
    EXPECT_EQ(session.Points(), 1130);
    EXPECT_EQ(session.SessionState(), LevelSessionState::ReadyForAftermath);
    EXPECT_FALSE(run.Shoot(90));

    // Each ball that is left gives 500, each piece 20.
    run.PlayAftermath();
    EXPECT_EQ(session.Points(), 3330);
    EXPECT_EQ(session.BallQueue().BallsLeft(), 0);
    EXPECT_EQ(session.SessionState(), LevelSessionState::Completed);
    EXPECT_EQ(session.StarsAchieved(), 3);
}

TEST_F(LevelSessionTest, AMissStaysAndWallsThrowBack) {
    auto level = MakeLevel(golden, "NormalPiece:Yellow NormalPiece:Yellow");
    level->Loaded();
    LevelRun run(level);
    LevelSession& session = run.Session();
    ASSERT_TRUE(run.Shoot(105));
    EXPECT_EQ(session.Points(), 0);
    EXPECT_EQ(session.Turn().StreakMultiplier, 1);
    EXPECT_TRUE(run.Board().IsTileOccupied(14));

    run.Aim(60);
    const auto& points = run.Cannon().CurrentAimingState().Main().collisionPoints;
    ASSERT_EQ(points.size(), 2u);
    EXPECT_NEAR(points[0].x, 275, 0.01f);
    EXPECT_NEAR(points[0].y, -123.69f, 0.01f);
    EXPECT_NEAR(points[1].x, 231.08f, 0.05f);
    ASSERT_TRUE(run.Shoot(60));
    for (const int tile : {10, 11, 22}) EXPECT_FALSE(run.Board().IsTileOccupied(tile)) << tile;
    EXPECT_FALSE(run.Shoot(5));  // too flat
}

}  // namespace
