#include "analytics/Analytics.h"
#include "cloud/sync/UserSettingsManager.h"
#include "inventory/InventoryManager.h"
#include "levelplay/board/SquidPiece.h"
#include "levelplay/effects/SeagullEffect.h"
#include "levelplay/session/LevelTest.h"
#include "levelplay/session/SeagullManager.h"
#include "presentation/EffectPool.h"

namespace {

class ModulesTest : public LevelTest {
protected:
    static int FindSquid(LevelRun& run) {
        for (Piece* piece : run.Board().GetAllPiecesOnBoard()) {
            if (dynamic_cast<SquidPiece*>(piece)) return piece->TileIndex();
        }
        return -1;
    }
    static bool HasInk(LevelRun& run, int tile) { return run.Board().GetTile(tile).FindPiece<InkPiece>(); }
};

TEST_F(ModulesTest, MorphBubblesGoThroughTheirColours) {
    LevelRun run(MakeLevel("r . . m . . . . . . m .", "Red Red", {"m MorphPiece:Red"}));
    std::vector<std::string> colors;
    for (const int tile : {22, 21, 20, 19}) {
        colors.push_back(PieceAt(run, 3));
        ASSERT_TRUE(ShootAt(run, tile));
    }
    EXPECT_EQ(PieceAt(run, 3), colors[0]);  // after as many turns as the balls have colours
    std::ranges::sort(colors);
    EXPECT_EQ(std::ranges::unique(colors).size(), 0u);
}

TEST_F(ModulesTest, ASquidInksAndFleesToItsInk) {
    LevelRun run(MakeLevel(R"(
        r . . B Y S Y B . . . .
         . . . . B Y . . . . .)",
                           "Green Green Green Green", {"S NormalPiece:Blue SquidPiece"}));
    // A squid that isn't hit moves down and leaves ink there.
    ASSERT_TRUE(ShootAt(run, 11));
    EXPECT_EQ(FindSquid(run), 16);
    EXPECT_TRUE(HasInk(run, 16));
    EXPECT_NEAR(run.Board().GetTile(16).FindPiece<SquidPiece>()->Owner().LocalPosition().x, -50,
                0.1f);  // it has landed
    ASSERT_TRUE(ShootAt(run, 10));
    const int second = FindSquid(run);
    EXPECT_NE(second, 16);
    EXPECT_TRUE(HasInk(run, second));

    // A squid that is hit flees to its own ink, and has to recover there.
    ASSERT_TRUE(ShootAt(run, second == 17 ? 29 : 27));
    EXPECT_EQ(FindSquid(run), 16);
    ASSERT_TRUE(ShootAt(run, 21));
    EXPECT_EQ(FindSquid(run), 16);
}

TEST_F(ModulesTest, SquidsNeitherLeapNorStandInTheAir) {
    struct Shot {
        int tile, frames;
    };
    for (const auto& [rows, shots] : std::vector<std::pair<const char*, std::vector<Shot>>>{
             // The first of two lands beside the place to which the second still flies.
             {"r . . . S R R B I I . .\n . . . . . . S . . . .", {{17, 90}}},
             // One is on its way to a bubble when the next shot makes it flee.
             {"r . G G G G Y I I . . .\n . . R R R B S . . . .", {{11, 50}, {26, 90}}},
             // One flees to the ink that it has just left.
             {"r . . . . . S P . . . .", {{11, 32}, {10, 32}, {5, 90}}}}) {
        LevelRun run(MakeLevel(rows, "Red Red", {"S NormalPiece:Blue SquidPiece", "I NormalPiece:Green InkPiece"}));
        const auto squids = run.Board().Root().GetAllInTree<SquidPiece>();
        std::vector<int> framesInTheAir(squids.size());  // without moving
        const auto tiles = run.Board().GetOccupiedTiles();
        for (const auto& [tile, frames] : shots) {
            run.Aim(DirectionToDegrees(vec2(run.Board().GetTile(tile).WorldPosition()) -
                                       vec2(run.Cannon().muzzlePivot->Position())));
            run.Cannon().Shoot.Raise(run.Cannon().CurrentAimingState());
            for (int frame = 0; frame < frames; ++frame) {
                std::vector<vec3> before;
                for (const SquidPiece* squid : squids) before.push_back(squid->Owner().LocalPosition());
                Scene::Current().Frame();
                for (std::size_t i = 0; i < squids.size(); ++i) {
                    const vec3 place = squids[i]->Owner().LocalPosition();
                    EXPECT_LT(glm::distance(place, before[i]), 40) << rows;
                    const bool stands = place == before[i] && std::ranges::none_of(tiles, [&](Tile one) {
                                            return glm::distance(vec2(one.LocalPosition()), vec2(place)) < 5;
                                        });
                    framesInTheAir[i] = stands ? framesInTheAir[i] + 1 : 0;
                    EXPECT_LT(framesInTheAir[i], 5) << rows;
                }
            }
        }
        for (const SquidPiece* squid : squids) EXPECT_GE(squid->TileIndex(), 7) << rows;  // on the ink
    }
}

// The next ball may pop the ink before its squid has landed.
TEST_F(ModulesTest, InkThatPopsBelowASquidStaysAway) {
    LevelRun run(MakeLevel(R"(
        r . . . . S . . . . . .
         . . . . B R R . . . .)",
                           "Green Red", {"S NormalPiece:Blue SquidPiece"}));
    std::string seen;  // how often the ink came and went
    for (const int tile : {11, 29}) {
        run.Aim(DirectionToDegrees(vec2(run.Board().GetTile(tile).WorldPosition()) -
                                   vec2(run.Cannon().muzzlePivot->Position())));
        run.Cannon().Shoot.Raise(run.Cannon().CurrentAimingState());
        const auto* const ink = run.Board().GetTile(16).FindPiece<InkPiece>();
        while (run.Session().IsTurnResolving) {
            Scene::Current().Frame();
            const char now = ink && ink->Owner().LocalScale().x > 0 ? '+' : '-';
            if (!seen.ends_with(now)) seen += now;
        }
    }
    EXPECT_EQ(seen, "-+-");
}

TEST_F(ModulesTest, ASquidWithoutInkDiesAndIsUsedAgain) {
    LevelRun run(MakeLevel("r . . . . S . . . . . .", "Green Green", {"S GoalPiece:Blue SquidPiece"}));
    ASSERT_TRUE(ShootAt(run, 16));
    EXPECT_EQ(FindSquid(run), -1);
    EXPECT_EQ(run.Session().Points(), 10);
    EXPECT_EQ(run.Session().Turn().PointsThisTurn.totalPoints, 10);
    for (int frame = 0; frame < 200; ++frame) Scene::Current().Frame();
    SceneObject& pool = *run.Board().Root().Find("PiecesPool");
    const auto squids = pool.GetAllInTree<SquidPiece>(true);
    ASSERT_EQ(squids.size(), 1u);
    EXPECT_FALSE(squids[0]->Owner().IsActive());
}

// The squid falls together with the ink to which it has fled. It still counts as hit, and the next ball must not make
// it flee back onto the board.
TEST_F(ModulesTest, AFallingSquidStaysOffTheBoard) {
    LevelRun run(MakeLevel(R"(
        r . I . . . . R R . . .
         . . . . . . S . . . .
        . . . . . . . I . . . .)",
                           "Red Green Green", {"S NormalPiece:Blue SquidPiece", "I NormalPiece:Green InkPiece"}));
    run.Aim(
        DirectionToDegrees(vec2(run.Board().GetTile(20).WorldPosition()) - vec2(run.Cannon().muzzlePivot->Position())));
    run.Cannon().Shoot.Raise(run.Cannon().CurrentAimingState());
    while (run.Session().IsTurnResolving) Scene::Current().Frame();
    ASSERT_EQ(FindSquid(run), -1);
    ASSERT_TRUE(run.Session().Turn().FloatersAreAnimating());
    int landed = 0;
    const Subscription marked = run.Session().Turn().HitsMarked.Subscribe([&] {
        ++landed;
        EXPECT_TRUE(run.Session().Turn().FloatersAreAnimating());
        EXPECT_EQ(FindSquid(run), -1);
    });
    ASSERT_TRUE(ShootAt(run, 10));
    EXPECT_EQ(landed, 1);
}

struct Drops final : IBonusDrops {
    int moves = 3, collected = 0;
    bool CanSpawnItem() const override { return moves >= 3; }
    void ResetMoves() override { moves = 0; }
    void MarkMove() override { ++moves; }
    void CollectDrop() override { ++collected; }
};

TEST_F(ModulesTest, APresentHidesInAPlainBubble) {
    const auto drops = std::make_shared<Drops>();
    LevelRun run(MakeLevel("r . . . . R R . . . . ."), {.bonusDrops = drops});
    EXPECT_EQ(run.Board().CountAllPiecesWithClass<BonusPiece>(), 1);
    EXPECT_EQ(drops->moves, 0);
    ASSERT_TRUE(ShootAt(run, 17));
    EXPECT_EQ(drops->collected, 1);
    EXPECT_EQ(run.Session().Stats().PresentsCollected, 1);
    EXPECT_EQ(drops->moves, 1);
}

// Without its template the bird isn't seen, but everything about its turn holds.
TEST_F(ModulesTest, TheSeagullIsDueAfterSoManyLevels) {
    const auto configuration = std::make_shared<ConfigurationRepository>(
        R"({"SeagullConfig":{"IsActive":true,"SpawnIntervalInLevelEnds":2}})");
    const auto seagull = std::make_shared<SeagullManager>(configuration);
    seagull->ResetCount();
    for (const auto end : {LevelSessionState::Failed, LevelSessionState::Abandoned, LevelSessionState::Failed}) {
        EXPECT_FALSE(seagull->IsSeagullReady());
        LevelRun run(MakeLevel("r . . . . . . . . . . ."), {.seagull = seagull});
        run.Session().SetState(end);
    }
    EXPECT_TRUE(seagull->IsSeagullReady());

    LevelRun run(MakeLevel("r . . . . . . . . . . ."), {.seagull = seagull});
    run.Session().FirstShots.clear();
    for (float seconds = 0; seconds < 14; seconds += 0.5f) Scene::Current().Frame(0.5f);
    EXPECT_TRUE(seagull->IsSeagullReady());
    for (float seconds = 0; seconds < 60; seconds += 0.5f) Scene::Current().Frame(0.5f);
    EXPECT_EQ(seagull->SpawnSeagullCounter(), 0);
}

// It lets special balls fly on, for those may be paid for.
TEST_F(ModulesTest, TheSeagullCatchesABallAndBringsPresents) {
    const auto configuration = std::make_shared<ConfigurationRepository>(
        R"({"SeagullConfig":{"IsActive":true,"SpawnIntervalInLevelEnds":0,
            "Rewards":[{"Type":"Coin","Amount":7},{"Type":"Coin","Amount":-5}]}})");
    const auto seagull = std::make_shared<SeagullManager>(configuration);
    const auto inventory =
        std::make_shared<InventoryManager>(std::make_shared<UserSettingsManager>(0, nullptr, nullptr));

    // Its way leads through the middle of what a ball flies through.
    SceneObject* original = Resources::LoadTemplate("Effects/SeagullEffect");
    ASSERT_TRUE(original);
    original->Find("FlyArea")->SetLocalPosition(
        {0, -300 - original->Find("FlyArea")->Get<UIElement>()->Size().y / 2, 0});
    for (const bool isSpecial : {false, true}) {
        SCOPED_TRACE(isSpecial);
        const int coins = inventory->Coins();
        const auto analytics = std::make_shared<AnalyticsMemory>();
        LevelRun run(MakeLevel("r . . . . . . . . . . ."),
                     {.analytics = analytics, .inventory = inventory, .seagull = seagull});
        run.Session().FirstShots.clear();
        EffectPool::Instance().Preload();
        int discarded = 0;
        const Subscription lost = run.Session().Turn().PieceDiscarded.Subscribe([&](TWPiece&) { ++discarded; });
        const auto bird = [] { return Scene::Current().FindFirst<SeagullEffect>(); };
        while (!bird()) Scene::Current().Frame();
        for (int frame = 0; frame < 60 * 3 - 5; ++frame) Scene::Current().Frame();
        if (isSpecial) run.Session().LoadSpecialShot({"RainbowPiece", ""}, InventoryItem::BoosterRainbowBubble);
        ASSERT_TRUE(run.Shoot(90));
        EXPECT_EQ(discarded, isSpecial ? 0 : 1);
        EXPECT_EQ(run.Board().OccupiedTileIndexes().size(), 1u);
        EXPECT_EQ(inventory->Coins(), coins + 7);
        for (int frame = 0; frame < 60 * 5; ++frame) Scene::Current().Frame();
        ASSERT_EQ(analytics->events.size(), 1u);
        EXPECT_EQ(analytics->events[0].name, "SeagullSeen");
        EXPECT_EQ(analytics->events[0].parameters.Write(), R"({"WasHit":true})");
        EXPECT_FALSE(bird());
    }
}

}  // namespace
