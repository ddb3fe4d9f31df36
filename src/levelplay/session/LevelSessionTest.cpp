#include "levelplay/session/LevelSession.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "levelplay/flow/UnusedBoostersQuerier.h"
#include "levelplay/session/ExperienceSettings.h"
#include "levelplay/session/LevelTest.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/LevelIdentity.h"
#include "ui/UICamera.h"

namespace {

class LevelSessionTest : public LevelTest {
protected:
    // Where a shot would end.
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
    auto level = MakeLevel(golden, "Yellow Red");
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

    // The remaining balls are worth 500 points each, and the remaining pieces 20.
    EXPECT_EQ(session.FinalPoints(), 3330);
    run.PlayAftermath();
    EXPECT_EQ(session.Points(), 3330);
    EXPECT_EQ(session.BallQueue().BallsLeft(), 0);
    EXPECT_EQ(session.SessionState(), LevelSessionState::Completed);
    EXPECT_EQ(session.Stats().StarsAchieved(), 3);
    EXPECT_EQ(session.Stats().MovesLeftBeforeAftermath, 4);
}

// The result is stored with the last cat, and the celebration only shows it.
TEST_F(LevelSessionTest, TheResultIsCertainWithTheLastCat) {
    struct {
        const char* rows;
        std::vector<std::string_view> legend;
        int tile;
    } const cases[]{{". . . . R R . B B . . .\n . . . . b . . . . . .\n", {}, 17},  // the cat falls, after a streak
                    {". . . . R R x B B . . .\n . . . . b . . . . . .\n", {}, 17},  // death falls beside the cat
                    {". . . . R R L S B . . .\n . . . . b . . . . . .\n",           // other pieces stay on the board
                     {"L NormalPiece:Blue LockPiece", "S NormalPiece:Blue SquidPiece"},
                     17}};
    for (const auto& [rows, legend, tile] : cases) {
        SCOPED_TRACE(rows);
        LevelRun run(MakeLevel(rows, "Red Red", legend));
        LevelSession& session = run.Session();
        int certain = 0;
        const Subscription changed = session.StateChanged.Subscribe([&](LevelSession&) {
            if (session.SessionState() != LevelSessionState::ReadyForAftermath) return;
            certain = session.FinalPoints();
            EXPECT_LT(session.Points(), certain);
        });
        ASSERT_TRUE(ShootAt(run, tile));
        ASSERT_GT(certain, 0);
        run.PlayAftermath();
        EXPECT_EQ(session.Points(), certain);
    }
}

TEST_F(LevelSessionTest, AMissStaysAndWallsThrowBack) {
    auto level = MakeLevel(golden, "Yellow Yellow");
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

TEST_F(LevelSessionTest, TheAimKeepsUpWithTheFingerOnASlowComputer) {
    LevelRun run(MakeLevel("r . . . . . . . . . . ."));
    SceneObject& eye = SceneObject::Create("Eye");
    eye.Add<Camera>();
    eye.Add<UICamera>();
    const auto follow = [](float x, int frames) {
        Input::MovePointer({x, 600});
        for (; frames > 0; --frames) {
            Input::NextFrame();
            Scene::Current().Frame(0.1f);
        }
    };
    Input::Press(0);
    follow(100, 1);
    run.Cannon().Owner().Send("OnPress", true);
    follow(100, 10);
    EXPECT_LT(run.Cannon().CurrentAimingState().Main().direction.x, -0.2f);
    follow(540, 3);
    EXPECT_GT(run.Cannon().CurrentAimingState().Main().direction.x, 0.2f);
}

// The board hangs from the upper edge of its part of the screen, until its lowest bubble would leave that below.
TEST_F(LevelSessionTest, TheBoardFollowsItsLowestBubble) {
    std::string rows = "r . . . . . . . . . . .\n";
    LevelRun run(MakeLevel(rows));
    auto& element = SceneObject::Create("Element").Add<UIElement>();
    element.SetSize({600, 700});
    element.SetLocalPosition({0, 100});
    run.Board().FitToEnclosingElement(element);
    EXPECT_NEAR(element.Owner().PointToWorld(run.Board().Root().LocalPosition()).y, 450, 0.01f);
    run.Board().SpawnPieceAt(20 / 2 * 23, PieceId::FromString("NormalPiece:Red"));
    EXPECT_NEAR(element.Owner().PointToWorld(run.Board().CalculateScrollPosition()).y, 666.03f, 0.01f);
}

// Some levels have a board of their own. This one gets new rows above the old ones after every turn.
TEST_F(LevelSessionTest, ABoardCanGrowAtItsTop) {
    class GrowingBoard final : public GameBoard {
    public:
        explicit GrowingBoard(LevelSession& session) : GameBoard(session), tiles(session.Asset()->tiles) {
            session.Turn().PanningToBottomCompleted = [this]() -> Routine {
                tiles[0].piece.id = PieceId::FromString("NormalPiece:Blue");
                AddRows();
                return {};
            };
        }
        void BuildLevel() override {
            GameBoard::BuildLevel();
            AddRows();
        }

    private:
        bool ShouldSpawnNormalLevelTiles() const override { return false; }
        void AddRows() {
            for (Piece* piece : GetAllPiecesOnBoard())
                piece->SetTileIndex(piece->TileIndex() + static_cast<int>(tiles.size()));
            Root().SetLocalPosition(CalculateScrollPosition());
            SetupPiecesFromLevel(tiles);
        }
        std::vector<PuzzleLevel::TileInfo> tiles;
    };
    LevelServices services;
    services.makeBoard = [](LevelSession& session) { return std::make_unique<GrowingBoard>(session); };
    LevelRun run(MakeLevel(". . . . . . . . . . . .\n r . . . . . . . . . ."), std::move(services));
    EXPECT_EQ(run.Board().TotalRows(), 2);
    EXPECT_EQ(PieceAt(run, 12), "GoalPiece:Red");
    ASSERT_TRUE(ShootAt(run, 20));
    EXPECT_EQ(run.Board().TotalRows(), 4);
    // The first row was empty before.
    for (const auto& [tile, piece] : {std::pair{0, "NormalPiece:Blue"},
                                      {12, "GoalPiece:Red"},
                                      {20, ""},
                                      {35, "GoalPiece:Red"},
                                      {43, "NormalPiece:Red"}})
        EXPECT_EQ(PieceAt(run, tile), piece) << tile;
    EXPECT_EQ(run.Session().SessionState(), LevelSessionState::Playing);
}

TEST_F(LevelSessionTest, WhoRunsOutOfBallsCanGoOn) {
    auto level = MakeLevel("r . . . . . . . . . . .", "Blue Blue Red Red");
    level->moves = 1;
    LevelRun run(level);
    LevelSession& session = run.Session();
    ASSERT_TRUE(run.Shoot(70));
    EXPECT_EQ(session.SessionState(), LevelSessionState::NoMoreMoves);
    EXPECT_FALSE(run.Shoot(90));

    session.BallQueue().ModifyBallsLeft(10, false);
    session.SetState(LevelSessionState::Playing);
    EXPECT_EQ(session.SessionState(), LevelSessionState::Playing);
    EXPECT_TRUE(run.Shoot(90));
}

TEST_F(LevelSessionTest, CountsLossesOfThisLevelInARow) {
    using enum LevelSessionState;
    for (const auto& [end, fails] :
         {std::pair{Completed, 0}, {Failed, 1}, {Abandoned, 2}, {Completed, 0}, {Failed, 1}}) {
        LevelRun run(MakeLevel(golden));
        run.Session().SetState(end);
        EXPECT_EQ(run.Session().GetContinuousFailsForThisLevel(), fails);
    }
    EXPECT_NE(IdentityOf(LevelProxy("TreasureHunt", {0})), IdentityOf(LevelProxy("GrimbleHeist", {0})));
}

// These levels lie in sets, and cost lives of their own.
TEST_F(LevelSessionTest, KnowsTheLevelsOfTournaments) {
    const auto tournament = LevelDatabaseCollection::Instance().GetLevelDatabase("Tournament");
    EXPECT_TRUE(LevelRun(tournament->GetLevel(0)).Session().IsTournamentLevel());
}

TEST_F(LevelSessionTest, WhoWasAwayForLongGetsMoreBallsForNothing) {
    LevelServices services;
    services.hasComebackReward = [](const LevelProxy& level) { return level.Index() == 0; };
    LevelRun run(MakeLevel(golden), std::move(services));
    run.Session().SetPreGameBoosters({{.id = "BoosterShield"}});
    const auto& boosters = run.Session().PregameBoosters;
    ASSERT_EQ(boosters.size(), 2u);
    EXPECT_EQ(boosters[1].id, "BoosterExtraMoves");
    EXPECT_TRUE(boosters[1].isFree);
}

TEST_F(LevelSessionTest, OnlyBoostersThatStillHelpAreOffered) {
    const auto offered = [](LevelSession& session, std::string locked = "") {
        return UnusedBoostersQuerier([locked](const std::string& item) { return item != locked; })
            .GetUnusedBoostersForLevelSession(session);
    };
    using Items = std::vector<std::string>;
    EXPECT_EQ(offered(LevelRun(MakeLevel(golden)).Session()), (Items{"BoosterSuperQueue", "BoosterSuperAim"}));

    LevelRun deadly(MakeLevel("R R x R R b . . . . . ."));
    LevelSession& session = deadly.Session();
    EXPECT_EQ(offered(session, "BoosterSuperAim"), (Items{"BoosterSuperQueue", "BoosterShield"}));
    session.ActivateShield();
    session.BallQueue().HasTripleQueue = session.Cannon()->HasSuperAim = true;
    EXPECT_EQ(offered(session), Items{});
    EXPECT_EQ(
        UnusedBoostersQuerier([](const std::string&) { return true; }).GetRandomUnusedBoosterForLevelSession(session),
        "");
}

}  // namespace

TEST(ExperienceSettingsTest, GoesFasterForWhoHasComeFar) {
    ExperienceSettings settings;
    settings.slow = {3}, settings.medium = {2}, settings.fast = {1};
    std::string seconds;
    for (const int level : {15, 16, 100, 101})
        seconds += std::to_string(static_cast<int>(settings.GetActive({}, level).kittenFlyToHudDuration));
    EXPECT_EQ(seconds, "3221");
}
