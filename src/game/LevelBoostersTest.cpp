#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "game/LevelScreenTest.h"
#include "inventory/IInventoryManager.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/boosters/LevelBoosters.h"
#include "levelplay/flow/PauseMenu.h"
#include "levelplay/screen/LevelEndViews.h"
#include "liveops/offers/PiggyBankManager.h"
#include "runtime/FiberHelper.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"

// Each use takes one booster, however often and fast the player taps.
TEST_F(LevelScreen, BoostersOfTheBarAreUsedOrBought) {
    std::string used;
    Start(1, {.useBooster = [&](const std::string& item, Handle<GameView>) {
              used += item + " ";
              return FiberHelper::Wait(1);
          }});
    Play(3);
    auto& inventory = *Get<IInventoryManager>();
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

// While a booster works, nothing can be tapped. Afterwards everything can again, also when the level was closed
// meanwhile.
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

TEST_F(LevelScreen, ABoosterFromABubbleWaitsForTheEndOfThePause) {
    std::string used;
    Start(4, {.useBooster = [&](const std::string& item, Handle<GameView>) {
              used += item;
              return Routine();
          }});
    GameBoard& board = view->Board();
    const int tile = board.GetOccupiedTilesIndexes().front();
    board.DespawnPiece(*board.GetTile(tile).GetPiece());
    TWPiece& bubble = *static_cast<TWPiece*>(board.SpawnPieceAt(tile, PieceId::FromString("ShieldBoosterPiece:Red")));
    view->Session().Turn().PieceCleared.Raise(bubble, 0, HitMark{&bubble, HitCause::Cluster});
    view->cannon->CalculateAim({0, 300});
    view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    view->OnPauseButtonClicked.Raise();
    Play(8);
    auto* pause = UIViewManager::Instance().FindView<PauseMenuView>();
    ASSERT_TRUE(pause);
    EXPECT_EQ(used, "");
    pause->Close(0);
    Play(1);
    EXPECT_EQ(used, "BoosterShield");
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

// Players aim wherever their finger is.
TEST_F(LevelScreen, OnlyAShortTapIsMeantForABooster) {
    Start(4);
    Play(2);
    BoosterBar& bar = *view->boosters->bar;
    bar.Initialize({InventoryItem::BoosterRainbowBubble});
    Get<IInventoryManager>()->SetAmount(InventoryItem::BoosterRainbowBubble, 1, "test");
    Play(0.1f);
    const SceneObject& button = bar.FindButton(InventoryItem::BoosterRainbowBubble)->Owner();
    const auto touch = [&](float seconds, vec2 way = vec2(0)) {
        Input::MovePointer(view->ViewCamera()->WorldToScreen(button.Position()));
        Play(0.05f);
        Input::Press(0);
        Play(0.05f);
        Input::MovePointer(Input::PointerPosition() + way);
        Play(seconds);
        Input::Release(0);
        Play(0.3f);
    };
    const auto question = [] { return UIViewManager::Instance().FindView<BoosterConfirmUseView>(); };
    touch(0.05f);
    ASSERT_TRUE(question());
    question()->Close(1);
    Play(0.5f);
    touch(0.4f);
    EXPECT_FALSE(question());
    EXPECT_EQ(view->Session().MovesUsed(), 0);  // nobody can shoot at such a flat angle
    touch(0.1f, {6, 30});
    EXPECT_FALSE(question());
    EXPECT_EQ(view->Session().MovesUsed(), 1);

    // On a slow computer a frame lasts longer than a tap. News above the level change nothing about that.
    Play(3);
    UIViewManager::Instance().ShowView<LevelCompleteSlideInView>();
    Input::MovePointer(view->ViewCamera()->WorldToScreen(button.Position()));
    Input::Press(0);
    Input::Release(0);
    Time::SetScale(20);
    for (int i = 0; i < 3; ++i) application->Frame();
    Time::SetScale(1);
    EXPECT_TRUE(question());
}
