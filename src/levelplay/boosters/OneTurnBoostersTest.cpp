#include "levelplay/boosters/OneTurnBoosters.h"

#include "levelplay/session/LevelTest.h"
#include "runtime/FiberHelper.h"

namespace {

// Boosters without a picture: they are on at once.
class OneTurnBoostersTest : public LevelTest {
protected:
    LevelServices Services() {
        LevelServices services;
        services.steps.useBooster = [this](const std::string& item, Handle<GameView>) {
            used += item + " ";
            return FiberHelper::RunDelayed(timeToShow, [this, item] {
                LevelSession& session = run->Session();
                if (item == "BoosterShield") session.ActivateShield();
                if (item == "BoosterSuperAim") session.Cannon()->ActivateSuperAim();
                if (item == "BoosterSuperQueue") session.BallQueue().ActivateTripleQueue();
            });
        };
        return services;
    }
    void Start(const std::string& rows, std::string_view piece, std::string_view balls = "Red Red Red Red") {
        used.clear();
        run.emplace(MakeLevel(rows, balls, {"S " + std::string(piece)}), Services());
    }
    void Shoot(int tile) {
        ASSERT_TRUE(ShootAt(*run, tile));
        for (int i = 0; i < 5; ++i) Scene::Current().Frame(1.0f / 60);
    }
    bool IsOn(std::string_view piece) {
        LevelSession& session = run->Session();
        return piece.starts_with("Shield")     ? session.ShieldActive()
               : piece.starts_with("Superaim") ? session.Cannon()->HasSuperAim
                                               : session.BallQueue().HasTripleQueue;
    }

    std::string used;
    float timeToShow = 0;
    std::optional<LevelRun> run;
};

// A booster that is popped in one turn works in the next one. If another of its kind is popped then, it works for one
// turn more.
TEST_F(OneTurnBoostersTest, EachLastsForTheNextTurn) {
    for (const char* piece : {"ShieldBoosterPiece:Red", "SuperaimBoosterPiece:Red", "SuperqueueBoosterPiece:Red"}) {
        SCOPED_TRACE(piece);
        Start("b . S S . . S R . . . .", piece);
        int blinks = 0;
        const Subscription shield = run->Session().ShieldModified.Subscribe([&](auto) { ++blinks; }),
                           aim = run->Cannon().SuperAimModified.Subscribe([&](auto) { ++blinks; }),
                           queue = run->Session().BallQueue().TripleQueueModified.Subscribe([&](auto) { ++blinks; });
        Shoot(14);  // two at once are one
        EXPECT_TRUE(IsOn(piece));
        EXPECT_EQ(blinks, 1);
        Shoot(18);
        EXPECT_TRUE(IsOn(piece));
        EXPECT_EQ(blinks, 2);
        Shoot(10);
        EXPECT_FALSE(IsOn(piece));
        EXPECT_EQ(std::ranges::count(used, ' '), 2);
    }
}

TEST_F(OneTurnBoostersTest, OneForTheWholeLevelStays) {
    Start("b . S R . . . . . . . .", "ShieldBoosterPiece:Red");
    run->Session().ActivateShield();
    Shoot(14);
    Shoot(10);
    EXPECT_TRUE(run->Session().ShieldActive());
    EXPECT_EQ(used, "");

    // A booster for the whole level stays even if it comes while one from a bubble works.
    Start("b . S R . . . . . . . .", "ShieldBoosterPiece:Red");
    Shoot(14);
    run->Session().ActivateShield();
    Shoot(10);
    EXPECT_TRUE(run->Session().ShieldActive());
}

// The shot that pops the umbrella touches death, too, and the player pays for an umbrella of his own.
TEST_F(OneTurnBoostersTest, OneThatWasBoughtToGoOnStays) {
    for (const float bought : {0.0f, 0.1f}) {  // before the other one is given, or while it is shown
        SCOPED_TRACE(bought);
        timeToShow = 2 * bought;
        Start("b . S R . . . . . . . .\n . . . x . . . . . . .", "ShieldBoosterPiece:Red");
        Shoot(14);
        LevelSession& session = run->Session();
        ASSERT_EQ(session.SessionState(), LevelSessionState::DeathTriggered);
        session.ResetDeathTriggeredAfterPurchaseAndResume();
        if (bought == 0) session.ActivateShield();
        session.SetState(LevelSessionState::Playing);
        for (int i = 0; i < 60; ++i) {
            if (i == 6 && bought > 0) session.ActivateShield();
            Scene::Current().Frame(1.0f / 60);
        }
        Shoot(10);
        EXPECT_TRUE(session.ShieldActive());
    }
}

TEST_F(OneTurnBoostersTest, NothingComesFromWhatFellOrAfterTheLastCat) {
    Start("b . R R . . . . . . . .\n . . Y . . . . . . . .\n . . S . . . . . . . . .", "ShieldBoosterPiece:Red",
          "Red Red");
    Shoot(15);
    EXPECT_EQ(PieceAt(*run, 25), "");
    EXPECT_EQ(used, "");

    Start("r . S R . . . . . . . .", "ShieldBoosterPiece:Red");
    run->Board().DespawnPiece(*run->Board().MainPieceAt(0));
    Shoot(14);
    EXPECT_EQ(run->Session().SessionState(), LevelSessionState::ReadyForAftermath);
    EXPECT_EQ(used, "");
}

TEST_F(OneTurnBoostersTest, PlainBubblesMakeRoomForThem) {
    const auto level = MakeLevel("r . B Y . . o R . . . S", "Red Red", {"S ShieldBoosterPiece:Green"});
    level->amountOfOneTurnBoosters = 5;
    run.emplace(level, Services());
    EXPECT_EQ(PieceAt(*run, 2), "NormalPiece:Blue");  // the level allows no kind of booster
    level->enableOneTurnBoosterSuperqueue = true;
    run.emplace(level, Services());
    EXPECT_EQ(PieceAt(*run, 0), "GoalPiece:Red");
    EXPECT_EQ(PieceAt(*run, 2), "SuperqueueBoosterPiece:Blue");
    EXPECT_EQ(PieceAt(*run, 3), "SuperqueueBoosterPiece:Yellow");
    EXPECT_EQ(PieceAt(*run, 7), "SuperqueueBoosterPiece:Red");
    EXPECT_EQ(PieceAt(*run, 11), "ShieldBoosterPiece:Green");  // the level has it there
}

}  // namespace
