#include "levelplay/board/PieceTypes.h"

#include "engine/app/Time.h"
#include "levelplay/board/PieceReference.h"
#include "levelplay/session/LevelTest.h"
#include "levelplay/session/LevelVisuals.h"

namespace {

using PieceTypesTest = LevelTest;

TEST_F(PieceTypesTest, LevelsMayHoldWhatTheDatabaseHas) {
    const PieceDatabase& database = PieceDatabase::Instance();
    for (const PieceKind& kind : PieceKinds()) {
        const PieceTypeInfo* type = database.GetPieceType(kind.name);
        ASSERT_TRUE(type) << kind.name.Text();
        EXPECT_EQ(type->hasMultipleColors, kind.hasColor) << kind.name.Text();
        EXPECT_EQ(type->IsAttachment(), kind.layer > 0) << kind.name.Text();
    }
    EXPECT_EQ(database.AllPieceTypes().size(), PieceKinds().size());
}

TEST_F(PieceTypesTest, APieceFromThePoolIsAsNew) {
    LevelRun run(MakeLevel("r . . . . . . . . . . ."));
    const PieceId id = PieceId::FromString("BumperPiece");
    Piece* bumper = run.Board().SpawnPieceAt(5, id);
    bumper->SetDirection(60);
    const PieceReference<Piece> reference(bumper);
    EXPECT_TRUE(reference);
    run.Board().DespawnPiece(*bumper);
    EXPECT_FALSE(reference);
    ASSERT_EQ(run.Board().SpawnPieceAt(5, id), bumper);
    EXPECT_EQ(bumper->Owner().LocalAngle(), 0);
    EXPECT_FALSE(reference);
}

TEST_F(PieceTypesTest, ABallThatIsThrownBackBelowTheCannonIsLost) {
    LevelRun run(MakeLevel("r . . . . % . . . . . ."));
    ASSERT_TRUE(ShootAt(run, 5));
    EXPECT_EQ(run.Board().OccupiedTileIndexes().size(), 2u);
    EXPECT_EQ(run.Session().Points(), 0);
}

TEST_F(PieceTypesTest, ALockBreaksTheChainsInItsLineOneAfterAnother) {
    LevelRun run(MakeLevel(
        R"(
        r . B / = L = = / . . .
         . . . . . R . . . . .)",
        "Red Red", {"L NormalPiece:Red LockPiece", "= NormalPiece:Red ChainPiece", "/ NormalPiece:Red ChainPiece@60"}));
    std::vector<std::pair<int, float>> broken;  // tile, time
    const Subscription cleared =
        run.Session().Turn().PieceCleared.Subscribe([&](TWPiece& piece, int, const HitMark& hit) {
            if (dynamic_cast<ChainPiece*>(&piece))
                broken.emplace_back(static_cast<int>(std::round(piece.Owner().LocalPosition().x)), hit.time);
        });
    ASSERT_TRUE(ShootAt(run, 28));
    // The lock stands two steps away. Chains across the line stay, and end it.
    const float hit = 2 * LevelVisuals::Instance().clusterPopInterval;
    ASSERT_EQ(broken.size(), 3u);
    EXPECT_NEAR(broken[0].second, hit + 0.4f, 0.001f);
    EXPECT_NEAR(broken[1].second, hit + 0.4f, 0.001f);
    EXPECT_NEAR(broken[2].second, hit + 0.8f, 0.001f);
    EXPECT_EQ(PieceAt(run, 5), "");
    for (const int tile : {4, 6, 7}) EXPECT_EQ(run.Board().GetPiecesAtTileIndex(tile).size(), 1u) << tile;
    for (const int tile : {3, 8}) EXPECT_EQ(run.Board().GetPiecesAtTileIndex(tile).size(), 2u) << tile;

    // What was chained pops like any other now.
    ASSERT_TRUE(ShootAt(run, 17));
    EXPECT_EQ(PieceAt(run, 6), "");
}

TEST_F(PieceTypesTest, IceTakesTheColourThatPopsBesideIt) {
    {
        LevelRun run(MakeLevel("r . . . * R R . . . . ."));
        ASSERT_TRUE(ShootAt(run, 17));
        EXPECT_EQ(PieceAt(run, 4), "NormalPiece:Red");
        EXPECT_EQ(run.Session().Points(), 30);
    }
    // A rainbow has no colour to give.
    LevelRun run(MakeLevel("r . . . * . . . . . . .", "Rainbow Red"));
    ASSERT_TRUE(ShootAt(run, 16));
    EXPECT_EQ(PieceAt(run, 4), "FrozenPiece");
}

// The effect of one red ball that is shot between the fifth and the sixth tile of the first row.
TEST_F(PieceTypesTest, KindsAnswerHitsInTheirWay) {
    struct Case {
        const char* rows;
        std::string_view legend;
        int points, balls;
        LevelSessionState state;
        const char* left;  // of the tile beside the ball
        const char* ball = "";
    };
    using enum LevelSessionState;
    for (const Case& one : std::vector<Case>{
             {"r . . . x B . . . . . .", "- MetalPiece", 10, 5, DeathTriggered, "", "NormalPiece:Red"},
             {"r . . . o B . . . . . .", "- MetalPiece", 10, 5, Playing, "", "NormalPiece:Red"},
             {"r . . . # B . . . . . .", "- MetalPiece", 0, 5, Playing, "MetalPiece", "NormalPiece:Red"},
             {"r . . . ^ B . . . . . .", "- MetalPiece", 0, 5, Playing, "SpikePiece"},
             {"r . . . + R . . . . . .", "+ PlusPiece:Red", 30, 7, Playing, ""},
             {"r . . . - R . . . . . .", "- MinusPiece:Red", 30, 3, Playing, ""},
             {"r . . . I R . . . . . .", "I NormalPiece:Red InkPiece", 10, 5, Playing, "NormalPiece:Red",
              "NormalPiece:Red"},
             {"B . . . r R . . . . . .", "- MetalPiece", 520, 5, ReadyForAftermath, ""},
         }) {
        LevelRun run(MakeLevel(one.rows, "Red Red", {one.legend}));
        ASSERT_TRUE(ShootAt(run, 16)) << one.rows;
        EXPECT_EQ(run.Session().Points(), one.points) << one.rows;
        EXPECT_EQ(run.Session().BallQueue().BallsLeft(), one.balls) << one.rows;
        EXPECT_EQ(run.Session().SessionState(), one.state) << one.rows;
        EXPECT_EQ(PieceAt(run, 4), one.left) << one.rows;
        EXPECT_EQ(PieceAt(run, 16), one.ball) << one.rows;
    }
}

TEST_F(PieceTypesTest, TheShieldKeepsDeathAndThievesAway) {
    LevelRun run(MakeLevel("r . . x R B - . . . . .", "Red Red", {"- MinusPiece:Red"}));
    run.Session().ActivateShield();
    ASSERT_TRUE(ShootAt(run, 15));
    EXPECT_EQ(run.Session().SessionState(), LevelSessionState::Playing);
    EXPECT_EQ(PieceAt(run, 3), "");
}

TEST_F(PieceTypesTest, ARainbowPopsAllGroupsAroundItAndNeverStays) {
    LevelRun run(MakeLevel(R"(
        r . . B B R R . . . G .
         . . . B . R . . . . .)",
                           "Rainbow Rainbow"));
    ASSERT_TRUE(ShootAt(run, 16));
    for (const int tile : {3, 4, 5, 6, 15, 16, 17}) EXPECT_EQ(PieceAt(run, tile), "") << tile;
    EXPECT_EQ(run.Session().Points(), 70);
    ASSERT_TRUE(ShootAt(run, 18));  // it touches nothing but the top
    EXPECT_EQ(run.Board().OccupiedTileIndexes().size(), 2u);
}

TEST_F(PieceTypesTest, InkThatHasPoppedStaysAway) {
    LevelRun run(MakeLevel(R"(
        r . . . . R I . . . . .
         . . . . . R R . . . .)",
                           "Rainbow Red", {"I NormalPiece:Blue InkPiece"}));
    const SceneObject& ink = run.Board().GetPiecesAtTileIndex(6).front()->Owner();
    run.Aim(90);
    run.Cannon().Shoot.Raise(run.Cannon().CurrentAimingState());
    bool hasPopped = false;
    while (run.Session().IsTurnResolving) {
        Scene::Current().Frame();
        const bool isSeen = ink.LocalScale().x > 0;
        EXPECT_FALSE(hasPopped && isSeen);
        hasPopped = !isSeen;
    }
    EXPECT_TRUE(hasPopped);
}

TEST_F(PieceTypesTest, CloudsHoldWhatHangsOnThem) {
    LevelRun run(MakeLevel(R"(
        r . . . . . . . . . . .
         . . . . . . . . . . .
        . . . . . o . . . . . .
         . . . . B . . . . . .
        . . . . Y . . . . . . .)"));
    ASSERT_TRUE(ShootAt(run, 10));  // a miss
    EXPECT_EQ(PieceAt(run, 50), "NormalPiece:Yellow");
    ASSERT_TRUE(ShootAt(run, 40));  // beside the cloud, which bursts, and all fall
    EXPECT_EQ(run.Board().OccupiedTileIndexes().size(), 2u);
}

}  // namespace
