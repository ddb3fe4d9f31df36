#include "base/Log.h"
#include "boot/GameEventManager.h"
#include "engine/input/Input.h"
#include "game/LevelScreenTest.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/flow/PauseMenu.h"
#include "levelplay/flow/PlayLevelImplementation.h"
#include "levelplay/screen/LevelEndViews.h"
#include "levelplay/screen/scenery/Scenery.h"
#include "levels/LevelDatabase.h"
#include "lobby/LevelResultView.h"
#include "lobby/level/LevelObjectiveView.h"
#include "lobby/offers/OutOfMoves.h"
#include "presentation/EffectPool.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"

// The game ends while a ball flies. The sanitizers tell if anything is used after its end.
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
}

TEST_F(LevelScreen, AScreenThatIsTakenAwayEndsItsLevel) {
    ASSERT_TRUE(view);
    const auto session = view->SharedSession();
    view->Session().Turn().PieceCleared.Raise(*FindGoal(), 500, {});
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    Play(0.3f);
    view->Owner().Destroy();
    Play(3);
    EXPECT_EQ(session->SessionState(), LevelSessionState::Abandoned);
    EXPECT_FALSE(UICamera::InputDisabled());
    view = UIViewManager::Instance().FindView<GameView>();
    ASSERT_TRUE(view);
    EXPECT_NE(view->SharedSession(), session);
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
    for (const char* button : {"Continue", "GoToMap"})  // the first tap counts
        menu->Owner().Find(button)->GetInTree<UIButton>()->FireEvent();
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
        Start(1);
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

// The player has paid for more balls, and they are just being shown.
TEST_F(LevelScreen, ALevelThatGoesOnMayLoseItsScreen) {
    Start(1, {.useBooster = [](std::string item, Handle<GameView> screen) {
              return BoosterLogic::ResolveBooster(InventoryItem(item), screen);
          }});
    ASSERT_TRUE(view);
    const auto session = view->SharedSession();
    Get<IInventoryManager>()->SetAmount(InventoryItem::BoosterExtraMoves, 1, {});
    session->BallQueue().SetBallsLeft(0);
    session->SetState(LevelSessionState::NoMoreMoves);
    Play(2);
    auto* offer = UIViewManager::Instance().FindView<OutOfMovesView>();
    ASSERT_TRUE(offer);
    offer->BuyButtonClicked.Raise();
    Play(0.5f);
    EXPECT_EQ(session->SessionState(), LevelSessionState::NoMoreMoves);
    UIViewManager::Instance().CloseAll();
    Play(1);
    EXPECT_EQ(session->SessionState(), LevelSessionState::Abandoned);
}

TEST_F(LevelScreen, ACrashGivesBackOnceWhatItTook) {
    const Log::Capture complaints;
    const auto shields = [&] { return Get<IInventoryManager>()->GetAmount(InventoryItem::BoosterShield); };
    const auto spendOne = [&] { Get<IInventoryManager>()->Consume(InventoryItem::BoosterShield, 1, "level"); };
    Get<IInventoryManager>()->SetAmount(InventoryItem::BoosterShield, 3, {});
    spendOne();
    FiberCtrl::Pool().Run(FiberHelper::RunDelayed(0.01f, [] { Fail("the test breaks the game"); }));
    Play(0.2f);
    EXPECT_TRUE(boot->HasFailed());
    for (int start = 0; start < 2; ++start) {
        Start(1);
        EXPECT_EQ(shields(), 3);
    }
    spendOne();  // and this time the window is closed
    Start(1);
    EXPECT_EQ(shields(), 2);
}

TEST_F(LevelScreen, KittensOnTheShoreWearDifferentScarves) {
    std::set<std::string> skins;
    for (int i = 0; i < 30; ++i) {
        auto& kitten = Resources::Clone("UI/WalkingKitten").Need<WalkingKitten>();
        kitten.Initialize([] { return vec3(0); });
        skins.insert(kitten.skeleton->SkinName());
    }
    EXPECT_GT(skins.size(), 2u);
}

// The steps that other modules add to a level run one after the other, before the first shot.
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
        Start(level, steps);
        Play(1);
        told.clear();
        view->Session().StreakBonus = {{InventoryItem::BoosterRainbowBubble, 1},
                                       {InventoryItem::Coin, 5}};  // no booster
        view->Session().SetPreGameBoosters({{.id = "BoosterShield"}, {.id = "BoosterSuperAim", .isFree = true}});
        auto& inventory = *Get<IInventoryManager>();
        inventory.SetAmount("BoosterShield", 3, "test");
        int used = 0;  // as achievements count it
        const Subscription events = Get<IGameEventManager>()->onGameEvent.Subscribe(
            [&](const GameEvent& event) { used += event.type == GameEventType::BoosterUsed; });
        view->StartStartupSequence();
        Play(3);
        EXPECT_EQ(used, 2);
        EXPECT_FALSE(UICamera::InputDisabled());
        EXPECT_EQ(inventory.GetAmount("BoosterShield"), 2);
        EXPECT_EQ(view->Session().Stats().GetTimesPregameBoostersWasUsed(), 1);
        return told;
    };
    EXPECT_EQ(begin(1), "BoosterRainbow! BoosterShield! BoosterSuperAim! ");
    EXPECT_TRUE(view->Session().Tutorial().CurrentStep());
    EXPECT_EQ(begin(4), "BoosterRainbow! BoosterShield! BoosterSuperAim! objective bought ");
}

// The player can shoot while he still reads the goal. A ball that came in the middle of that turn would go with its
// end.
TEST_F(LevelScreen, AGiftWaitsForAnEarlyShot) {
    LevelSteps steps;
    ObjectiveResult read = ObjectiveResult::NoFreeBeeObtained;
    steps.objective = [&read](Handle<GameView>, EnumeratorResult<ObjectiveResult> result) {
        result.value = read;
        return Routine();
    };
    steps.gift = [](Handle<GameView> screen, bool) {
        return BoosterLogic::ResolveBooster(InventoryItem::BoosterRainbowBubble, screen);
    };
    Start(4, steps);
    Play(3);
    LevelSession& session = view->Session();
    session.Turn().PanningToBottomCompleted = [] { return FiberHelper::Wait(2); };
    read = ObjectiveResult::FreebieFromAd;
    view->StartStartupSequence();
    Play(0.5f);
    view->cannon->CalculateAim(view->cannon->PlaceAt(90));
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    Play(6);
    EXPECT_EQ(session.MovesUsed(), 1);
    EXPECT_EQ(session.GetNextPieceToShoot().typeName, Name("RainbowPiece"));
}

TEST_F(LevelScreen, ACookieFoundWithTheLastShotIsReadBeforeTheCelebration) {
    bool isRead = false, isCelebrated = false;
    LevelSteps steps;
    steps.celebration = [&](Handle<GameView>) {
        isCelebrated = true;
        EXPECT_TRUE(isRead);
        return Routine();
    };
    Start(1, steps);
    SpawnedEffect* cookie =
        EffectPool::Instance().SpawnEffect("BonusPieceCollectedEffect", vec3(0), view->Owner().Layer(),
                                           {MatchFlag::Red, vec3(0), std::string("Ahoy!"), std::string("1/10")});
    ASSERT_TRUE(cookie);
    cookie->onFinished = [&] { isRead = true; };
    view->Session().CheatComplete(true);
    Play(8);
    EXPECT_TRUE(isCelebrated);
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
}

TEST_F(LevelScreen, AnswersFromItsFirstMomentToItsLast) {
    const UIViewManager& views = UIViewManager::Instance();
    view->Session().SetState(LevelSessionState::Abandoned);
    while (views.FindView<GameView>() == view) application->Frame();
    while (!views.FindView<GameView>() || !UICamera::InputDisabled()) application->Frame();
    Input::Press(Key::Escape);
    Play(0.05f);
    Input::Release(Key::Escape);
    EXPECT_FALSE(views.FindView<PauseMenuView>());
    Play(1);
    EXPECT_TRUE(views.FindView<PauseMenuView>());

    UIViewManager::Instance().ShowView<LevelCompleteSlideInView>();
    Play(0.1f);
    Input::Press(0);
    Input::Release(0);
    Play(0.8f);
    EXPECT_FALSE(views.FindView<LevelCompleteSlideInView>());
}

TEST_F(LevelScreen, CanBePausedWhileItTellsItsGoal) {
    Start(9, {.objective = LevelObjectiveView::Show});
    const UIViewManager& views = UIViewManager::Instance();
    for (int i = 0; i < 300 && !views.FindView<LevelObjectiveView>(); ++i) application->Frame();
    ASSERT_TRUE(views.FindView<LevelObjectiveView>());
    Input::Press(Key::Escape);
    Play(0.05f);
    Input::Release(Key::Escape);
    Play(0.5f);
    EXPECT_TRUE(views.FindView<PauseMenuView>());
    Input::Press(0);
    Play(0.1f);
    Input::Release(0);
    Play(1);
    EXPECT_TRUE(views.FindView<LevelObjectiveView>()) << "the tap was meant for the menu";
}

TEST_F(LevelScreen, AfterTheLastLevelComesTheFirst) {
    LevelProxy last("Main", {0});
    while (last.NextLevel().IsValid()) last = last.NextLevel();
    if (last.RootDatabase()->GetGateIndex(last.Index()) >= 0) last = last.PreviousLevel();
    Start(last.HumanNumber());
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
