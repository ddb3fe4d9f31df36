#include "game/LevelScreenTest.h"

#include "engine/app/Screen.h"
#include "engine/input/Input.h"
#include "inventory/SagaRewardGrid.h"
#include "levelplay/effects/SeagullEffect.h"
#include "levelplay/screen/LevelEffects.h"
#include "levels/LevelDatabaseCollection.h"
#include "presentation/EffectPool.h"

TEST_F(LevelScreen, TheCaptainThrowsAndHasMoods) {
    ASSERT_TRUE(view);
    EXPECT_EQ(Pose(), "Idle");
    view->Session().ShotFired.Raise();
    EXPECT_EQ(Pose(), "Throw");
    Play(1.5f);
    EXPECT_EQ(Pose(), "Idle");
    view->Session().BallQueue().SetBallsLeft(5);
    EXPECT_EQ(Pose(), "Idle_sad");
    const auto weeps = [this] { return view->cannonOperator->catSkeleton->Current(2) != nullptr; };
    EXPECT_FALSE(weeps());
    view->Session().BallQueue().SetBallsLeft(2);
    EXPECT_TRUE(weeps());
    view->Session().BallQueue().SetBallsLeft(12);
    EXPECT_FALSE(weeps());
}

TEST_F(LevelScreen, ASavedCatComesDownToItsPlace) {
    ASSERT_TRUE(view);
    GoalPiece* goal = FindGoal();
    ASSERT_TRUE(goal);
    Handle<SavedKitten> kitten;
    const auto spawned = view->savedKittens->KittenSpawned.Subscribe([&](SavedKitten& saved) {
        kitten = &saved;
        saved.fallingDuration += 1;
    });
    view->Session().Turn().PieceCleared.Raise(*goal, 500, {});
    ASSERT_TRUE(kitten);
    EXPECT_NEAR(kitten->Owner().Position().y, goal->Owner().Position().y, 0.1f);
    Play(2);
    EXPECT_FALSE(kitten->IsLanded()) << "a listener has slowed her down";
    Play(0.8f);
    EXPECT_TRUE(kitten->IsLanded());
    EXPECT_EQ(kitten->skeleton->Current()->animation.name, "Kitten1_IdleGround");
}

TEST_F(LevelScreen, ThePauseButtonAnswersWhileItsMenuWaitsForTheBall) {
    ASSERT_TRUE(view);
    view->Session().IsTurnResolving = true;
    SceneObject& button = *view->gameHud->pauseButton;
    button.Send("OnClick");
    Play(0.05f);
    EXPECT_LT(button.LocalScale().x, 0.95f);
}

// A squid brings some, too, though it is not cleared like a bubble.
TEST_F(LevelScreen, TheCounterShowsAllPoints) {
    ASSERT_TRUE(view);
    view->Session().AddPoints(10);
    application->Frame();
    EXPECT_EQ(view->gameHud->scoreLabel->Text(), "10");

    view->Session().AddPoints(view->Session().Level().StarThresholds().front());
    application->Frame();
    const UISprite& star = *view->gameHud->m_StarMeter->m_StarSprites.front();
    EXPECT_EQ(star.Alpha(), 1);
    EXPECT_LT(star.Owner().LocalScale().x, 0.5f) << "it grows, and isn't there before";
}

TEST_F(LevelScreen, TwoThingsFlyToTheQueue) {
    ASSERT_TRUE(view);
    const auto clear = [this] {
        auto& minus = static_cast<TWPiece&>(*view->Board().SpawnPiece(PieceId::FromString("MinusPiece:Red")));
        view->Session().Turn().PieceCleared.Raise(minus, 0, {.cause = HitCause::Cluster});
    };
    int arrived = 0;
    const Subscription arrivals = view->cannonBallQueue->MinusPieceMoveFinished.Subscribe([&] { ++arrived; });
    clear();
    Play(0.3f);
    clear();
    for (int i = 0; i < 600 && arrived == 0; ++i) application->Frame();
    EXPECT_EQ(arrived, 1);
    EXPECT_TRUE(view->cannonBallQueue->IsAnimatingEffect());
    Play(2);
    EXPECT_EQ(arrived, 2);
    EXPECT_FALSE(view->cannonBallQueue->IsAnimatingEffect());
}

TEST_F(LevelScreen, TheThirdBallOfTheQueueIsSeenOnceThereAreThree) {
    GameBallQueue& queue = view->Session().BallQueue();
    queue.SetBallsLeft(2);
    queue.ActivateTripleQueue();
    EXPECT_FALSE(view->cannonBallQueue->secondQueueSlot.ball);
    queue.ModifyBallsLeft(1, false);
    EXPECT_TRUE(view->cannonBallQueue->secondQueueSlot.ball);
}

// Also when the mouse is beside the board, and still moving as it lets go.
TEST_F(LevelScreen, TheBallGoesWhereTheAimWasSeen) {
    Start(4);
    Screen::SetSize(64, 96, 160, 64);  // as much again at each side
    Play(2);
    Input::MovePointer({-60, 60});
    Play(0.1f);
    Input::Press(0);
    Play(0.2f);
    Input::MovePointer({120, 60});
    Play(0.1f);
    const vec2 seen = view->cannon->CurrentAimingState().Main().direction;
    Input::Release(0);
    application->Frame();
    EXPECT_EQ(view->Session().MovesUsed(), 1);
    EXPECT_EQ(view->cannon->CurrentAimingState().Main().direction, seen);
}

// A long level has a free way through its middle, and its upper rows lie behind the counters at the top.
TEST_F(LevelScreen, TheBoardComesDownToAShotThatLandsOutOfSight) {
    const auto level = std::make_shared<LevelAsset>();
    for (int i = 0; i < 10; ++i) level->rows.text += "r B R B . . . . R B R B\n B R B . . . . . B R B\n";
    level->moves = 5;
    level->starThresholds = {1, 2, 3};
    level->spawnInfos.push_back({PieceId::FromString("NormalPiece:Yellow")});
    level->Loaded();
    const auto levels = std::make_shared<MainLevelDatabase>();
    levels->levelStubs.emplace_back(level);
    levels->Loaded();
    auto& databases = LevelDatabaseCollection::Instance();
    const auto main = databases.GetLevelDatabase("Main");
    databases.Add(levels);
    size = {96, 128};
    Start(1);
    databases.Add(main);
    ASSERT_TRUE(view);
    Play(8);
    const GameBoard& board = view->Board();
    const float counters = view->Element().Size().y / 2 - 100;
    ASSERT_GT(board.GetBoardRowNrWorldPosition(0).y, counters);
    float lowest = 0, highest = 0;
    Tile landed;
    const Subscription shot = view->Session().Turn().ShotFired.Subscribe(
        [&](const std::vector<TurnLogic::Shot>& shots, ResolveState&) { landed = shots.front().hitTile; });
    view->cannon->CalculateAim({0, 300});
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    float seenAt = 10000;
    for (int i = 0; i < 400; ++i) {
        application->Frame();
        const float pan = view->panningRoot->LocalPosition().y;
        lowest = std::min(lowest, pan);
        highest = std::max(highest, pan);
        seenAt = std::min(seenAt, board.GetBoardRowNrWorldPosition(landed.GetCoord().y).y);
    }
    EXPECT_LT(lowest, -10);
    EXPECT_EQ(highest, 0);
    EXPECT_LT(seenAt, counters);
    EXPECT_EQ(view->panningRoot->LocalPosition().y, 0);
}

TEST_F(LevelScreen, FallenBubblesSplashIntoTheSea) {
    int splashes = 0;
    Handle<SpawnedEffect> last;
    const Subscription spawned =
        EffectPool::Instance().EffectSpawned.Subscribe([&](const std::string& name, SpawnedEffect& effect) {
            if (name != "SeaSplash") return;
            ++splashes;
            last = &effect;
        });
    view->cannon->CalculateAim({0, 300});
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    Play(1);
    EXPECT_EQ(splashes, 0);
    // Stops before the level ends, so that no result is stored.
    for (int i = 0; i < 240 && splashes < 4; ++i) application->Frame();
    ASSERT_GE(splashes, 4);
    EXPECT_GT(last->Owner().Position().z, view->cannonOperator->catSkeleton->Owner().Position().z);
}

// A phone's window is 640 wide.
TEST_F(LevelScreen, TheBallsThatAreLeftBurstInSight) {
    int bursts = 0;
    const Subscription spawned =
        EffectPool::Instance().EffectSpawned.Subscribe([&](const std::string& name, SpawnedEffect& effect) {
            if (name != "Firework") return;
            ++bursts;
            EXPECT_LT(std::abs(effect.Owner().Position().x), 300);
        });
    view->Session().BallQueue().SetBallsLeft(30);
    view->Session().SetState(LevelSessionState::ReadyForAftermath);
    for (int i = 0; i < 600 && bursts < 30; ++i) application->Frame();
    EXPECT_EQ(bursts, 30);
}

TEST_F(LevelScreen, OnlyTheWorldThatIsShownStaysInMemory) {
    SceneObject& land = SceneObject::Create("Land");
    land.Add<UIElement>().SetSize({640, 1138});
    auto& worlds = land.Add<WorldInstantiator>();
    worlds.Show("Lagoon");
    const std::weak_ptr<UIAtlas> atlas = Resources::Load<UIAtlas>("Atlases/Lagoon");
    EXPECT_FALSE(atlas.expired());
    worlds.DestroyInstance();
    application->Frame();
    worlds.Show("Vineyard");
    EXPECT_TRUE(atlas.expired());
}

TEST_F(LevelScreen, PraiseGrowsWithThePointsAndStaysInSight) {
    ASSERT_TRUE(view);
    struct {
        int points, multiplier;
        float height;  // the height of the praise beside the sum
        bool isGreat;
    } const cases[]{{60, 2, 34, false}, {60, 30, 48, false}, {250, 2, 48, false}, {500, 3, 0, true}};
    TurnLogic& turn = view->Session().Turn();
    for (const auto& [points, multiplier, height, isGreat] : cases) {
        float shownHeight = 0;
        bool wasGreat = false;
        const Subscription spawned =
            EffectPool::Instance().EffectSpawned.Subscribe([&](const std::string& name, SpawnedEffect& effect) {
                wasGreat |= name == "GreatPraise";
                if (name != "SummaryPoints") return;
                // What the shot gave: it counts for the streak only afterwards.
                EXPECT_EQ(static_cast<SummaryPointsEffect&>(effect).label->Text(),
                          multiplier == 2 ? std::to_string(points) : fmt::format("{}x{}", points, multiplier - 1));
                const auto& praise = static_cast<SummaryPointsEffect&>(effect).text;
                shownHeight = praise->Owner().IsActiveSelf() ? praise->mTextHeight : 0;
                EXPECT_LT(effect.Owner().Position().x, view->Element().Size().x / 2 - 100);
                EXPECT_GT(effect.Owner().Position().y, view->Element().Size().y * -0.11f);
            });
        turn.PointsThisTurn = {
            .totalPoints = points, .multiplier = multiplier - 1, .min = {280, -400}, .max = {310, -380}};
        turn.StreakMultiplier = multiplier;
        turn.ResolveCompleted.Raise(turn);
        EXPECT_EQ(shownHeight, height) << points;
        EXPECT_EQ(wasGreat, isGreat) << points;
        Play(1.1f);  // until the announcer is silent
    }
}

TEST_F(LevelScreen, CatsThatAreFullTogetherSaySoOneAfterTheOther) {
    Start(34);
    ASSERT_TRUE(view);
    Play(2);
    std::vector<Handle<SpawnedEffect>> told;
    const Subscription spawned =
        EffectPool::Instance().EffectSpawned.Subscribe([&](const std::string& name, SpawnedEffect& effect) {
            if (name == "CatPowerReadyEffect") told.emplace_back(&effect);
        });
    const auto cats = view->powerArea->GetEnabledPowers();
    ASSERT_GT(cats.size(), 1u);
    for (const PowerSlot* cat : cats) view->Session().Powers()[cat->Color()]->AddValue(100, cat->Color(), vec3(0));
    Play(0.8f);
    EXPECT_EQ(told.size(), 1u);
    Play(5);
    EXPECT_EQ(told.size(), cats.size());
}

TEST_F(LevelScreen, CatsThatFallLaterCountInTheSameSentence) {
    Start(4);
    ASSERT_TRUE(view);
    GoalPiece* goal = FindGoal();
    ASSERT_TRUE(goal);
    int told = 0;
    const Subscription spawned = EffectPool::Instance().EffectSpawned.Subscribe(
        [&](const std::string& name, SpawnedEffect&) { told += name == "CatsAtOnce"; });
    const auto free = [&] { view->Session().Turn().PieceCleared.Raise(*goal, 500, {}); };
    view->announcer->Praise();
    for (int i = 0; i < 3; ++i) free();
    Play(0.6f);
    free();
    Play(5);
    EXPECT_EQ(told, 1);
}

TEST_F(LevelScreen, TheSeagullsPresentIsSeenBeforeItFliesToThePlayer) {
    Start(4);
    auto* bird = dynamic_cast<SeagullEffect*>(EffectPool::Instance().SpawnEffect(
        "SeagullEffect", vec3(0), view->Owner().Layer(), {SeagullEffect::SetupParameters()}));
    ASSERT_TRUE(bird);
    Play(2);
    bird->Hit();
    const auto drop = Fiber::Run(bird->DropRewards({{InventoryItem::Coin, 10}}));
    Play(0.6f);
    const auto* grid = bird->rewardGrid->GetInstance<SagaRewardGrid>();
    EXPECT_TRUE(grid->IsAnyShown());
    EXPECT_LT(std::abs(grid->Owner().Position().y), view->Element().Size().y / 2);
    Play(4);
    EXPECT_TRUE(drop->IsTerminated());
    EXPECT_FALSE(UICamera::InputDisabled());
}
