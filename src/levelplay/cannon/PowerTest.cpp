#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "levelplay/cannon/PowerCombinationLogic.h"
#include "levelplay/cannon/PowerPieces.h"
#include "levelplay/session/LevelTest.h"

namespace {

using testing::ElementsAre;

// Full rows, with one cat to save.
std::string FullBoard(int count) {
    std::string rows = "r R B G Y R B G Y R B G\n";
    for (int row = 1; row < count; ++row) rows += row % 2 ? " R B G Y R B G Y R B G\n" : "Y G B R Y G B R Y G B R\n";
    return rows;
}

class PowerTest : public LevelTest {
protected:
    // Writes down when each tile is hit first.
    class Recorder final : public IHitResolver {
    public:
        void QueueAnimation(Routine, float) override {}
        void MarkForRemoval(float, int) override {}
        void MarkForReplacement(const PieceId&, float) override {}
        void QueueEffect(Routine, float) override {}
        const HitMark& Hit() const override { return hit; }
        void MarkHit(Tile tile, HitCause cause, float delay) override {
            EXPECT_EQ(cause, HitCause::Power);
            const auto [entry, isNew] = times.try_emplace(tile.Index, delay);
            if (!isNew) entry->second = std::min(entry->second, delay);
        }
        std::map<int, float> times;

    private:
        HitMark hit;
    };

    static std::shared_ptr<LevelAsset> MakePowerLevel(std::string rows, std::string_view first = "Red Red",
                                                      std::vector<std::string_view> legend = {}) {
        auto level = MakeLevel(std::move(rows), first, std::move(legend));
        level->enabledPowerupColors = {MatchFlag::Yellow, MatchFlag::Red, MatchFlag::Blue, MatchFlag::Green};
        return level;
    }
};

TEST_F(PowerTest, EachCombinationHitsItsTilesInTheirTime) {
    constexpr int yellow = 1, red = 2, blue = 4, green = 8;
    struct Case {
        int colors;
        std::size_t tiles;
        std::vector<std::pair<Coord, float>> times;
    };
    LevelRun run(MakePowerLevel(FullBoard(14)));
    const auto& grid = run.Board().Topology();
    const Tile origin = run.Board().GetTile(grid.GetIndexFromCoord({5, 8}));
    for (const Case& one : std::vector<Case>{
             {0, 0, {}},
             {yellow, 7, {{{5, 8}, 0}, {{6, 8}, 0.1f}}},
             {green,
              12,
              {{{4, 8}, 1.4317f}, {{0, 8}, 1.8141f}, {{6, 8}, 2.2f}}},  // the mouse comes back from the left edge
             {blue, 12, {{{5, 8}, 0.6f}, {{5, 6}, 0.928f}}},
             {red, 19, {{{5, 8}, 0.3f}, {{7, 8}, 0.5f}}},
             {red | yellow, 19, {{{5, 8}, 0.3f}}},
             {red | green, 40, {{{5, 8}, 0.5f}, {{0, 8}, 1}}},
             {red | blue, 37, {{{5, 8}, 0.3f}, {{5, 2}, 1.2277f}}},
             {green | blue, 55, {{{5, 8}, 0.6f}, {{0, 8}, 1.8141f}}},
             {green | yellow, 16, {{{5, 8}, 0}, {{0, 8}, 1.8141f}}},
             {blue | yellow, 16, {{{5, 8}, 0}, {{5, 6}, 0.928f}}},
             {red | green | blue, 58, {{{0, 8}, 0.45f}, {{2, 8}, 0.65f}}},
             {red | green | yellow, 80, {{{0, 8}, 0.45f}, {{2, 8}, 0.65f}}},
             {red | blue | yellow, 80, {{{0, 8}, 0.45f}, {{2, 8}, 0.65f}}},
             {green | blue | yellow,
              58,
              {{{5, 8}, 1.3f}, {{5, 9}, 1.3f}, {{0, 8}, 1.3f + 9 * 0.035f}, {{11, 8}, 1.3f + 11 * 0.035f}}},
             {red | green | blue | yellow, 126, {}},
         }) {
        Recorder hits;
        PowerCombinationLogic::DoPower({one.colors}, origin, hits);
        EXPECT_EQ(hits.times.size(), one.tiles) << one.colors;
        EXPECT_EQ(PowerCombinationLogic::FindHits({one.colors}, origin).size(), one.tiles) << one.colors;
        for (const auto& [coord, time] : one.times) {
            const int tile = grid.GetIndexFromCoord(coord);
            ASSERT_TRUE(hits.times.contains(tile)) << one.colors << coord.ToString();
            EXPECT_NEAR(hits.times[tile], time, 0.0002f) << one.colors << coord.ToString();
        }
    }
}

TEST_F(PowerTest, AYellowCatShootsThreeBalls) {
    LevelRun run(MakePowerLevel(FullBoard(8), "Purple Purple"));
    GamePowers& powers = run.Session().Powers();
    powers[MatchFlag::Red]->Activate();
    EXPECT_EQ(run.Cannon().CurrentAimingState().Aims.size(), 1u);
    powers[MatchFlag::Yellow]->Activate();
    EXPECT_EQ(run.Cannon().CurrentAimingState().Aims.size(), 3u);

    int pieces = 0;
    const Subscription cleared =
        run.Session().Turn().PieceCleared.Subscribe([&](TWPiece& piece, int, const HitMark& hit) {
            pieces += dynamic_cast<ComboPowerPiece*>(&piece) != nullptr;
            if (hit.cause == HitCause::Power) EXPECT_GE(hit.time, 0.3f);
        });
    ASSERT_TRUE(run.Shoot(90));
    EXPECT_EQ(pieces, 3);
    // The shot uses up the cats' powers, and counts for the streak.
    EXPECT_FALSE(powers.AnyActive());
    EXPECT_EQ(run.Session().Turn().StreakMultiplier, 2);
    EXPECT_EQ(run.Session().GetNextPieceToShoot().typeName, Name("NormalPiece"));

    powers[MatchFlag::Yellow]->Activate();
    powers[MatchFlag::Blue]->Activate();
    powers[MatchFlag::Green]->Activate();
    EXPECT_EQ(run.Cannon().CurrentAimingState().Aims.size(), 1u);
}

// The player has paid for the ball of a booster. A shot of the cats goes first, and the ball is there for the next one.
TEST_F(PowerTest, ABallOfABoosterWaitsForTheCats) {
    for (const auto& [ball, booster] : {std::pair("RainbowPiece", InventoryItem::BoosterRainbowBubble),
                                        {"ComboPowerPiece", InventoryItem::BoosterFinalPower}}) {
        SCOPED_TRACE(ball);
        LevelRun run(MakePowerLevel(FullBoard(20), "Purple Purple"));
        LevelSession& session = run.Session();
        const bool isFinalPower = booster == InventoryItem::BoosterFinalPower;
        if (isFinalPower) session.Powers().SetOverrideCombination(PowerCombination::All);
        session.LoadSpecialShot({ball, ""}, booster);
        session.Powers()[MatchFlag::Green]->Activate();
        session.Powers()[MatchFlag::Blue]->Activate();
        EXPECT_EQ(session.Powers().CurrentCombination().colors, 12);
        ASSERT_TRUE(run.Shoot(90));
        EXPECT_EQ(session.GetNextPieceToShoot(), PieceId(ball, ""));
        EXPECT_EQ(session.Powers().CurrentCombination(), isFinalPower ? PowerCombination::All : PowerCombination::None);
        ASSERT_TRUE(run.Shoot(90));
        EXPECT_EQ(session.GetNextPieceToShoot().typeName, Name("NormalPiece"));
    }
}

// What was a gift isn't his to keep.
TEST_F(PowerTest, ABallOfABoosterThatTheCatsMadeNeedlessIsReturned) {
    const auto inventory =
        std::make_shared<InventoryManager>(std::make_shared<UserSettingsManager>(0, nullptr, nullptr));
    for (const int paid : {1, 0}) {
        inventory->SetAmount(InventoryItem::BoosterRainbowBubble, paid, {});
        LevelRun run(MakePowerLevel(". . . . . r . . . . . .", "Red Red"), {.inventory = inventory});
        LevelSession& session = run.Session();
        inventory->Consume(InventoryItem::BoosterRainbowBubble, paid, {});
        session.LoadSpecialShot({"RainbowPiece", ""}, InventoryItem::BoosterRainbowBubble);
        session.Powers()[MatchFlag::Red]->Activate();
        ASSERT_TRUE(run.Shoot(90));
        ASSERT_EQ(session.SessionState(), LevelSessionState::ReadyForAftermath);
        run.PlayAftermath();
        EXPECT_EQ(inventory->GetAmount(InventoryItem::BoosterRainbowBubble), paid);
    }
}

TEST_F(PowerTest, PowersOnTheBoardSetEachOtherOff) {
    const std::vector<std::string_view> legend{"F FirePiece", "H PowerPieceHorizontal"};
    {
        // The ball lands beside the fire and sets it off. The fire sets off the piece that clears its row, and what
        // hung there falls.
        LevelRun run(MakePowerLevel(R"(
            r . . . . . . . . F . G
             G . . . . . . . . . H
            G . . . . . . . . . . G)",
                                    "Red Red", legend));
        ASSERT_TRUE(ShootAt(run, 9));
        EXPECT_EQ(run.Board().OccupiedTileIndexes().size(), 1u);
        EXPECT_EQ(run.Session().Points(), 5 * 10 + 2 * 20);
    }
    // Groups that pop beside a power piece don't set it off.
    LevelRun run(MakePowerLevel("r . . . F R R . . . . .", "Red Red", legend));
    ASSERT_TRUE(ShootAt(run, 18));
    EXPECT_EQ(PieceAt(run, 5), "");
    EXPECT_EQ(PieceAt(run, 4), "FirePiece");
}

}  // namespace
