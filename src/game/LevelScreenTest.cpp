#include <unistd.h>

#include <gtest/gtest.h>

#include "boot/ManagerRepository.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/boot/Boot.h"
#include "game/flows/PlayLevelsFlow.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/board/PieceTypes.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/boosters/CookieJar.h"
#include "levelplay/boosters/LevelBoosters.h"
#include "levelplay/flow/PauseMenu.h"
#include "levelplay/flow/PlayLevelImplementation.h"
#include "levelplay/lessons/TutorialHintArrowView.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/screen/LevelEffects.h"
#include "levelplay/screen/LevelEndViews.h"
#include "levels/LevelDatabaseCollection.h"
#include "liveops/offers/PiggyBankManager.h"
#include "map/hud/level/LevelResultView.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/MaskOverlay.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

// A game that begins with some level, in which others may take part.
class LevelBoot final : public Boot {
public:
    using Boot::Boot;
    int level = 1;
    LevelSteps steps;

protected:
    LevelServices GetLevelServices() const override {
        LevelServices services = Boot::GetLevelServices();
        services.steps = steps;
        return services;
    }
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        return std::make_shared<PlayLevelsFlow>(GetMainLevelServices(), level);
    }
};

// The whole game, with a level on the screen.
class LevelScreen : public testing::Test {
protected:
    LevelScreen() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    }
    void SetUp() override { Start(1, {64, 96}); }
    void Start(int level, glm::ivec2 size, LevelSteps steps = {}) {
        boot.reset();
        application.reset();
        application.emplace(ApplicationOptions{
            .title = "test", .width = size.x, .height = size.y, .isHeadless = true, .dataFolder = folder});
        boot = std::make_shared<LevelBoot>(*application);
        boot->level = level;
        boot->steps = std::move(steps);
        boot->Start();
        view = nullptr;
        for (int i = 0; i < 600 && !view; ++i) {
            application->Frame();
            view = UIViewManager::Instance().FindView<GameView>();
        }
        Play(1);
    }
    ~LevelScreen() override {
        boot.reset();
        application.reset();
        std::filesystem::remove_all(folder);
    }

    void Play(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) application->Frame();
    }
    GoalPiece* FindGoal() const {
        for (Piece* piece : view->Board().GetAllPiecesOnBoard()) {
            if (auto* goal = dynamic_cast<GoalPiece*>(piece)) return goal;
        }
        return nullptr;
    }
    void Restart() {
        view->Session().SetState(LevelSessionState::Abandoned);
        Play(1);
        view = UIViewManager::Instance().FindView<GameView>();
    }
    static int CountObjects(std::span<const std::shared_ptr<SceneObject>> objects) {
        int count = static_cast<int>(objects.size());
        for (const auto& object : objects) count += CountObjects(object->Children());
        return count;
    }
    std::string Pose() const { return view->cannonOperator->catSkeleton->Current()->animation.name; }

    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("dabbleroo-level-" + std::to_string(getpid()));
    std::optional<Application> application;
    std::shared_ptr<LevelBoot> boot;
    GameView* view = nullptr;
};

}  // namespace

TEST_F(LevelScreen, TheCaptainThrowsAndHasMoods) {
    ASSERT_TRUE(view);
    EXPECT_EQ(Pose(), "Idle");
    view->Session().ShotFired.Raise();
    EXPECT_EQ(Pose(), "Throw");
    Play(1.5f);
    EXPECT_EQ(Pose(), "Idle");
    view->Session().BallQueue().SetBallsLeft(5);
    EXPECT_EQ(Pose(), "Idle_sad");
}

TEST_F(LevelScreen, ASavedCatComesDownToItsPlace) {
    ASSERT_TRUE(view);
    GoalPiece* goal = FindGoal();
    ASSERT_TRUE(goal);
    Handle<SavedKitten> kitten;
    const auto spawned = view->savedKittens->KittenSpawned.Subscribe([&](SavedKitten& saved) { kitten = &saved; });
    view->Session().Turn().PieceCleared.Raise(*goal, 500, {});
    ASSERT_TRUE(kitten);
    EXPECT_NEAR(kitten->Owner().Position().y, goal->Owner().Position().y, 0.1f);
    EXPECT_FALSE(kitten->IsLanded());
    Play(2.8f);
    EXPECT_TRUE(kitten->IsLanded());
    EXPECT_EQ(kitten->skeleton->Current()->animation.name, "Kitten1_IdleGround");
}

// The sanitizers watch the end.
TEST_F(LevelScreen, TheGameMayEndWhileABallFlies) {
    ASSERT_TRUE(view);
    view->cannon->CalculateAim({0, 300});
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    Play(0.3f);
    EXPECT_TRUE(view->Session().IsTurnResolving);
}

// The saved cat of the level that was left is still there when the next one begins. The sanitizers watch.
TEST_F(LevelScreen, ALevelCanBeginAgainAtAnyMoment) {
    ASSERT_TRUE(view);
    int objects = 0;
    for (int round = 0; round < 4; ++round) {
        view->Session().Turn().PieceCleared.Raise(*FindGoal(), 500, {});
        Play(round * 0.9f);
        view->cannon->CalculateAim({0, 300});
        view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
        Play(0.2f);
        Restart();
        ASSERT_TRUE(view);
        EXPECT_EQ(view->Session().MovesUsed(), 0);
        EXPECT_FALSE(view->Session().IsTurnResolving);
        const int now = CountObjects(application->GetScene().Roots());
        if (round == 0) objects = now;
        EXPECT_NEAR(now, objects, 20);  // another level has other bubbles
    }
    EXPECT_FALSE(boot->HasFailed());
}

TEST_F(LevelScreen, AScreenThatIsTakenAwayEndsItsLevel) {
    ASSERT_TRUE(view);
    const auto session = view->SharedSession();
    view->Session().Turn().PieceCleared.Raise(*FindGoal(), 500, {});
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    Play(0.3f);
    view->Owner().Destroy();
    Play(1);
    EXPECT_EQ(session->SessionState(), LevelSessionState::Abandoned);
    EXPECT_FALSE(UICamera::InputDisabled());
    view = UIViewManager::Instance().FindView<GameView>();
    ASSERT_TRUE(view);
    EXPECT_NE(view->SharedSession(), session);
    EXPECT_FALSE(boot->HasFailed());
}

TEST_F(LevelScreen, ThePauseGoesWithItsLevel) {
    Play(3);
    const auto pause = [&] {
        view->OnPauseButtonClicked.Raise();
        Play(0.5f);
        return UIViewManager::Instance().FindView<PauseMenuView>();
    };
    PauseMenuView* menu = pause();
    ASSERT_TRUE(menu);
    menu->DismissButtonClicked.Raise();
    menu->GoToMapButtonClicked.Raise();  // the first tap counts
    Play(0.6f);
    EXPECT_EQ(view->Session().SessionState(), LevelSessionState::Playing);
    ASSERT_TRUE(pause());
    view->Owner().Destroy();
    Play(1);
    EXPECT_FALSE(UIViewManager::Instance().FindView<PauseMenuView>());
}

TEST_F(LevelScreen, WhatIsToldOfALevelIsNeverThatOfTheOneBefore) {
    const auto current = std::make_shared<CurrentLevelSession>();
    current->levelSession = view->SharedSession();
    PlayLevelImplementation game(nullptr, nullptr, current, nullptr, {});
    game.Initialize(view->Session().Level());
    EXPECT_GT(game.GetLevelInformation().TotalGoalPieces, 0);
    game.Initialize(LevelProxy("Main", {3}));
    EXPECT_EQ(game.GetLevelInformation().TotalGoalPieces, 0);
}

TEST_F(LevelScreen, ALostLevelEndsWithoutItsScreen) {
    for (const float seconds : {0.0f, 0.1f}) {
        Start(1, {64, 96});
        ASSERT_TRUE(view);
        const auto session = view->SharedSession();
        auto& minus = static_cast<TWPiece&>(*view->Board().SpawnPiece(PieceId::FromString("MinusPiece:Red")));
        session->Turn().PieceCleared.Raise(minus, 0, {.cause = HitCause::Cluster});  // something flies
        session->SetState(LevelSessionState::NoMoreMoves);
        Play(seconds);
        UIViewManager::Instance().CloseAll();
        Play(1);
        EXPECT_EQ(session->SessionState(), LevelSessionState::Failed);
        const auto* next = UIViewManager::Instance().FindView<GameView>();
        ASSERT_TRUE(next);
        EXPECT_NE(next->SharedSession(), session);
        EXPECT_FALSE(boot->HasFailed());
    }
}

TEST_F(LevelScreen, ACrashGivesBackOnceWhatItTook) {
    const auto shields = [&] {
        return boot->GetBuildResults().Get<IInventoryManager>()->GetAmount(InventoryItem::BoosterShield);
    };
    const auto spendOne = [&] {
        boot->GetBuildResults().Get<IInventoryManager>()->Consume(InventoryItem::BoosterShield, 1, "level");
    };
    boot->GetBuildResults().Get<IInventoryManager>()->SetAmount(InventoryItem::BoosterShield, 3, {});
    spendOne();
    FiberCtrl::Pool().Run(FiberHelper::RunDelayed(0.01f, [] { Fail("the test breaks the game"); }));
    Play(0.2f);
    EXPECT_TRUE(boot->HasFailed());
    for (int start = 0; start < 2; ++start) {
        Start(1, {64, 96});
        EXPECT_EQ(shields(), 3);
    }
    spendOne();  // and this time the window is closed
    Start(1, {64, 96});
    EXPECT_EQ(shields(), 2);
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

// A long level with a free way through its middle: its upper rows lie under the counters.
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
    Start(1, {96, 128});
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

// What others add to a level comes before the first shot, one after the other.
TEST_F(LevelScreen, OthersTakePartInTheBeginning) {
    std::string told;
    const auto tell = [&told](std::string what) {
        return [&told, what](Handle<GameView>) {
            told += what + (UICamera::InputDisabled() ? "! " : " ");
            return FiberHelper::Wait(0.1f);
        };
    };
    LevelSteps steps;
    steps.objective = [&](Handle<GameView> screen, EnumeratorResult<ObjectiveResult> result) {
        result.value = ObjectiveResult::FreebieBought;
        return tell("objective")(screen);
    };
    steps.gift = [&](Handle<GameView> screen, bool wasBought) { return tell(wasBought ? "bought" : "free")(screen); };
    steps.useBooster = [&](const std::string& item, Handle<GameView> screen) { return tell(item)(screen); };
    const auto begin = [&](int level) {
        Start(level, {64, 96}, steps);
        Play(1);
        told.clear();
        view->Session().StreakBonus = {{InventoryItem::BoosterRainbowBubble, 1},
                                       {InventoryItem::Coin, 5}};  // no booster
        view->Session().SetPreGameBoosters({{.id = "BoosterShield"}, {.id = "BoosterSuperAim", .isFree = true}});
        auto& inventory = *boot->GetBuildResults().Get<IInventoryManager>();
        inventory.SetAmount("BoosterShield", 3, "test");
        view->StartStartupSequence();
        Play(3);
        EXPECT_FALSE(UICamera::InputDisabled());
        EXPECT_EQ(inventory.GetAmount("BoosterShield"), 2);
        EXPECT_EQ(view->Session().Stats().GetTimesPregameBoostersWasUsed(), 1);
        return told;
    };
    EXPECT_EQ(begin(1), "BoosterRainbow! BoosterShield! BoosterSuperAim! ");
    EXPECT_TRUE(view->Session().Tutorial().CurrentStep());
    EXPECT_EQ(begin(4), "BoosterRainbow! BoosterShield! BoosterSuperAim! objective bought ");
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
    for (int i = 0; i < 240 && splashes < 4; ++i) application->Frame();  // not to the end: results are kept
    ASSERT_GE(splashes, 4);
    EXPECT_GT(last->Owner().Position().z, view->cannonOperator->catSkeleton->Owner().Position().z);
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

TEST_F(LevelScreen, TheBoardHasComeInBeforeTheFirstShot) {
    const auto isInPlace = [this] {
        return std::ranges::all_of(view->Board().GetAllPiecesOnBoard(), [this](const Piece* piece) {
            const vec3 place = view->Board().GetTilePosition(piece->TileIndex());
            return std::abs(piece->Owner().LocalPosition().y - place.y) < 0.01f;
        });
    };
    Restart();
    view->Session().SetState(LevelSessionState::Abandoned);  // in the middle of it
    Play(0.7f);
    view = UIViewManager::Instance().FindView<GameView>();
    ASSERT_TRUE(view);
    EXPECT_FALSE(isInPlace());
    EXPECT_TRUE(UICamera::InputDisabled());
    for (int i = 0; i < 180 && UICamera::InputDisabled(); ++i) application->Frame();
    EXPECT_FALSE(UICamera::InputDisabled());
    EXPECT_TRUE(isInPlace());
    EXPECT_FALSE(boot->HasFailed());
}

TEST_F(LevelScreen, PraiseGrowsWithThePointsAndStaysInSight) {
    ASSERT_TRUE(view);
    struct {
        int points, multiplier;
        float height;  // of the letters beside the sum
        bool isGreat;
    } const cases[]{{60, 3, 0, false}, {60, 30, 0, false}, {100, 2, 34, false}, {250, 2, 48, false}, {500, 3, 0, true}};
    TurnLogic& turn = view->Session().Turn();
    for (const auto& [points, multiplier, height, isGreat] : cases) {
        float shownHeight = 0;
        bool wasGreat = false;
        const Subscription spawned =
            EffectPool::Instance().EffectSpawned.Subscribe([&](const std::string& name, SpawnedEffect& effect) {
                wasGreat |= name == "GreatPraise";
                if (name != "SummaryPoints") return;
                const auto& praise = static_cast<SummaryPointsEffect&>(effect).text;
                shownHeight = praise->Owner().IsActiveSelf() ? praise->mTextHeight : 0;
                EXPECT_LT(effect.Owner().Position().x, view->Element().Size().x / 2 - 100);
                EXPECT_GT(effect.Owner().Position().y, view->Element().Size().y * -0.11f);
            });
        turn.PointsThisTurn = {.totalPoints = points, .min = {280, -400}, .max = {310, -380}};
        turn.StreakMultiplier = multiplier;
        turn.ResolveCompleted.Raise(turn);
        EXPECT_EQ(shownHeight, height) << points;
        EXPECT_EQ(wasGreat, isGreat) << points;
        Play(0.1f);
    }
}

TEST_F(LevelScreen, CatsThatAreFullTogetherSaySoOneAfterTheOther) {
    Start(36, {64, 96});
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

TEST_F(LevelScreen, AfterTheLastLevelComesTheFirst) {
    LevelProxy last("Main", {0});
    while (last.NextLevel().IsValid()) last = last.NextLevel();
    Start(last.HumanNumber(), {64, 96});
    ASSERT_TRUE(view);
    Play(2);
    EXPECT_EQ(view->Session().Level().Index(), last.Index());
    view->Session().CheatComplete(true);
    LevelResultView* end = nullptr;
    for (int i = 0; i < 1200 && !end; ++i) {
        application->Frame();
        end = UIViewManager::Instance().FindView<LevelResultView>();
    }
    ASSERT_TRUE(end);
    Play(1);
    end->Close(static_cast<int>(PostLevelPlayedAction::NextLevel));
    Play(2);
    view = UIViewManager::Instance().FindView<GameView>();
    ASSERT_TRUE(view);
    EXPECT_EQ(view->Session().Level().Index(), 0);
}

namespace {

// A level that teaches something.
class Lesson : public LevelScreen {
protected:
    void SetUp() override {}
    void Begin(int level) {
        Start(level, {64, 96});
        for (int i = 0; i < 300 && !IsTeaching(); ++i) application->Frame();
        ASSERT_TRUE(IsTeaching());
    }
    bool IsTeaching() const { return UIViewManager::Instance().FindView<TutorialHintArrowView>(); }
    void Shoot(vec2 target) {
        view->cannon->CalculateAim(target);
        view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    }
    void ExpectFreePlay() {
        EXPECT_FALSE(IsTeaching());
        EXPECT_FALSE(MaskOverlay::Instance().Enabled());
        EXPECT_FALSE(view->Session().Tutorial().CurrentStep());
        EXPECT_TRUE(view->cannon->InputEnabled);
        EXPECT_TRUE(view->Session().BallQueue().SwappingEnabled);
        EXPECT_TRUE(view->Session().Powers().ChargingEnabled);
    }
};

}  // namespace

TEST_F(Lesson, WaitsForTheShotThatItTeaches) {
    Begin(1);
    EXPECT_FALSE(view->Session().BallQueue().SwappingEnabled);
    bool isLineSeen = false;  // nobody has touched anything yet
    const auto aimed = view->cannon->AimingStarted.Subscribe([&](GameCannon::AimingState&) { isLineSeen = true; });
    Play(3);
    EXPECT_TRUE(isLineSeen);
    // The window changes its size: the sentence stays on the screen, above the captain.
    for (const glm::ivec2 size : {glm::ivec2{96, 96}, {48, 104}, {64, 96}}) {
        Screen::SetSize(size.x, size.y);
        Play(0.2f);
        auto* hint = UIViewManager::Instance().FindView<TutorialHintArrowView>();
        ASSERT_TRUE(hint);
        EXPECT_TRUE(AlmostEqual(hint->Element().Size(), view->Element().Size()));
        const auto* bubble = hint->Owner().GetInTree<TutorialSpeechBubble>();
        const float muzzle = view->cannon->muzzlePivot->Position().y, place = bubble->Owner().Position().y;
        EXPECT_GT(place - bubble->Size().y / 2, muzzle);
        EXPECT_LT(place + bubble->Size().y / 2, hint->Element().Size().y / 2);
    }
    Shoot({-300, 0});
    Play(0.2f);
    EXPECT_EQ(view->Session().MovesUsed(), 0);
    EXPECT_TRUE(IsTeaching());
    for (const float target : {-50.0f, 50.0f}) {
        view->cannon->CalculateAim({target, 100});
        EXPECT_TRUE(view->Session().Tutorial().AllowsAim(view->cannon->CurrentAimingState())) << target;
    }
    Shoot({0, 300});
    Play(0.5f);
    EXPECT_EQ(view->Session().MovesUsed(), 1);
    EXPECT_FALSE(IsTeaching());
    for (int i = 0; i < 600 && view->Session().Tutorial().CurrentStep(); ++i) application->Frame();
    EXPECT_FALSE(view->Session().Tutorial().CurrentStep());
    EXPECT_EQ(view->Session().GetGoalPiecesRemaining(), 0);
}

TEST_F(Lesson, WaitsForASwapThenForATapAndGoesWithItsLevel) {
    Begin(3);
    Shoot({0, 300});
    EXPECT_EQ(view->Session().MovesUsed(), 0);
    view->cannon->Swapped.Raise();
    Play(1.5f);
    ExpectFreePlay();

    Begin(8);
    EXPECT_FALSE(view->cannon->InputEnabled);
    auto& hint = *UIViewManager::Instance().FindView<TutorialHintArrowView>();
    UIEvent tap;
    Play(0.1f);
    hint.Owner().Send("ButtonClicked", tap);
    hint.Owner().Send("ButtonClicked", tap);
    Play(0.5f);
    ExpectFreePlay();

    Begin(8);
    view->Session().SetState(LevelSessionState::Abandoned);
    Play(0.45f);
    EXPECT_FALSE(IsTeaching() && MaskOverlay::Instance().Enabled());
}

// The first cat is fed for nothing. One jar feeds as many cats as it is told.
TEST_F(Lesson, FeedsTheFirstCatAndLetsHerLoose) {
    Begin(7);
    GamePowers::Power& cat = *view->Session().Powers()[MatchFlag::Red];
    cat.AddValue(3, MatchFlag::Red, vec3(0));
    int cookies = 0;
    const auto fed = cat.ValueChanged.Subscribe([&](MatchFlag, vec3) { ++cookies; });
    const auto use = [this](const char* jar) {
        const auto fiber = Fiber::Run(BoosterLogic::ResolveBooster(Resources::LoadTemplate(jar), view));
        for (int i = 0; i < 600 && !fiber->IsTerminated(); ++i) application->Frame();
        EXPECT_FALSE(UICamera::InputDisabled());
    };
    view->Session().PurchasedPower = &cat;
    boot->GetBuildResults().Get<IGameEventManager>()->Emit(GameEventType::FreePowerClaimed);
    Play(0.1f);
    use("Boosters/CatRefill");
    EXPECT_EQ(cookies, cat.MaxValue - 3);
    EXPECT_TRUE(cat.IsActivated);
    EXPECT_FALSE(view->Session().PurchasedPower);
    Play(0.5f);
    ExpectFreePlay();

    // She was full already when she was paid for.
    view->Session().Powers().Reset();
    cat.AddValue(cat.MaxValue, MatchFlag::Red, vec3(0));
    cookies = 0;
    view->Session().PurchasedPower = &cat;
    use("Boosters/CatRefill");
    EXPECT_EQ(cookies, 0);
    EXPECT_TRUE(cat.IsActivated);

    const auto& jar = SceneObject::Create("Jar").Add<CookieJarBoosterLogic>();
    const auto share = [&jar](int charge) {
        GamePowers powers;
        std::deque<GamePowers::Power> cats;
        for (int i = 0; i < 4; ++i) cats.emplace_back(powers, charge, MatchFlag::Red);
        return jar.CookiesToGive({&cats[0], &cats[1], &cats[2], &cats[3]});
    };
    EXPECT_EQ(share(20), (std::vector{11, 5, 2, 1}));
    EXPECT_EQ(share(10), (std::vector{6, 3, 1, 0}));
    view->Session().Powers().Reset();
    use("Boosters/CookieJar");
    EXPECT_EQ(cookies, cat.MaxValue / 2 + 1);
}

// Each costs one, however often and fast the player taps.
TEST_F(LevelScreen, BoostersOfTheBarAreUsedOrBought) {
    std::string used;
    Start(1, {64, 96}, {.useBooster = [&](const std::string& item, Handle<GameView>) {
              used += item + " ";
              return FiberHelper::Wait(1);
          }});
    Play(3);
    auto& inventory = *boot->GetBuildResults().Get<IInventoryManager>();
    BoosterBar& bar = *view->boosters->bar;
    const auto plank = [&] { return bar.Owner().Find("Plank"); };
    EXPECT_FALSE(plank()->IsActive());  // none is unlocked yet
    const std::vector<InventoryItem> boosters{InventoryItem::BoosterRainbowBubble, InventoryItem::BoosterFinalPower};
    bar.Initialize(boosters);
    EXPECT_TRUE(plank()->IsActive());
    EXPECT_EQ(plank()->Get<UIElement>()->Size().x, 250);

    const auto tap = [&](InventoryItem booster) {
        for (int i = 0; i < 5; ++i) {
            bar.FindButton(booster)->Owner().Send("OnClick");
            Play(0.1f);
        }
        Play(1);
    };
    const auto answer = [&](int number) {
        auto* question = UIViewManager::Instance().FindView<BoosterConfirmUseView>();
        ASSERT_TRUE(question);
        question->Close(number);
        Play(0.5f);
        EXPECT_FALSE(UIViewManager::Instance().FindView<BoosterConfirmUseView>());
    };
    inventory.SetAmount(boosters[0], 2, "test");
    tap(boosters[0]);
    answer(1);
    EXPECT_EQ(inventory.GetAmount(boosters[0]), 2);
    tap(boosters[0]);
    answer(0);
    EXPECT_EQ(inventory.GetAmount(boosters[0]), 1);
    EXPECT_EQ(used, "BoosterRainbow ");
    tap(boosters[0]);  // while the first one works
    EXPECT_FALSE(UIViewManager::Instance().FindView<BoosterConfirmUseView>());
    Play(1);

    // A pack of three is bought, and one of them used without a question.
    inventory.SetAmount(InventoryItem::Coin, 1000, "test");
    inventory.SetAmount(boosters[1], 0, "test");
    const SceneObject& stars = view->gameHud->m_StarMeter->Owner();
    EXPECT_TRUE(stars.IsActive());
    tap(boosters[1]);
    EXPECT_FALSE(stars.IsActive()) << "the coins stand there";
    UIViewManager::Instance().GetTopLayerView()->Owner().Find("Buy")->GetInTree<UIButton>()->Owner().Send("OnClick");
    Play(1.5f);
    EXPECT_EQ(inventory.GetAmount(boosters[1]), 2);
    EXPECT_EQ(used, "BoosterRainbow BoosterFinalPower ");
    EXPECT_TRUE(stars.IsActive());
}

// Nothing can be tapped while it works, and afterwards everything again, also when its level was closed meanwhile.
TEST_F(LevelScreen, ABoosterHoldsTheInputAndGivesItBack) {
    Play(3);
    Fiber::Run(BoosterLogic::ResolveBooster(InventoryItem::BoosterShield, view));
    Play(1.4f);
    EXPECT_TRUE(UICamera::InputDisabled());
    EXPECT_FALSE(view->Session().ShieldActive());
    Play(0.3f);
    EXPECT_FALSE(UICamera::InputDisabled());
    EXPECT_TRUE(view->Session().ShieldActive());

    const auto waiting = Fiber::Run(BoosterLogic::ResolveBooster(InventoryItem::BoosterRainbowBubble, view));
    Play(0.5f);
    EXPECT_TRUE(UICamera::InputDisabled());
    view->Owner().Destroy();
    Play(6);
    EXPECT_TRUE(waiting->IsTerminated());
    EXPECT_FALSE(UICamera::InputDisabled());
}

TEST_F(LevelScreen, ThePiggyBankShowsItselfToWhoHasOne) {
    ASSERT_TRUE(view);
    const auto showsPig = [this](const UIView& screen) {
        Play(0.1f);
        const auto* pig = screen.Owner().GetInTree<PiggyBankCollector>(true);
        return pig && pig->Owner().IsActive();
    };
    const auto lose = [] { return UIViewManager::Instance().ShowView<LevelFailedView>(); };
    view->Session().InGameBoostersUsed.Raise();
    EXPECT_FALSE(showsPig(*view));
    EXPECT_FALSE(showsPig(*lose().View()));
    ManagerRepository::Get<IUserSettings>()->GetSettings<PiggyBankPersistableState>() = {
        .StartingLevel = 1, .Capacity = 120, .TutorialShown = true};
    view->Session().InGameBoostersUsed.Raise();
    EXPECT_TRUE(showsPig(*view));
    EXPECT_TRUE(showsPig(*lose().View()));
}

TEST_F(LevelScreen, TheOfferFollowsWhatThePlayerLacks) {
    Play(3);
    BuySpecialBooster& offer = *view->boosters->offer;
    LevelSession& session = view->Session();
    session.BallQueue().SetBallsLeft(10);
    EXPECT_EQ(offer.BoosterType(), InventoryItem::None);
    session.ActivateShield();
    session.DeactivateShield();
    EXPECT_EQ(offer.BoosterType(), InventoryItem::BoosterShield);
    session.BallQueue().SetBallsLeft(9);
    EXPECT_EQ(offer.BoosterType(), InventoryItem::None);  // the first levels are short by themselves
}
