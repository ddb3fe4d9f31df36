#include "engine/app/Screen.h"
#include "game/LevelHand.h"
#include "game/LevelScreenTest.h"
#include "levelplay/boosters/BoosterLogic.h"
#include "levelplay/boosters/CookieJar.h"
#include "levelplay/flow/PauseMenu.h"
#include "levelplay/lessons/TutorialHintArrowView.h"
#include "ui/MaskOverlay.h"
#include "ui/UICamera.h"

namespace {

// A level that teaches something.
class Lesson : public LevelScreen {
protected:
    void SetUp() override {}
    void Begin(int level) {
        Start(level);
        for (int i = 0; i < 300 && !IsTeaching(); ++i) application->Frame();
        ASSERT_TRUE(IsTeaching());
    }
    bool IsTeaching() const { return UIViewManager::Instance().FindView<TutorialHintArrowView>(); }
    void Shoot(vec2 target) {
        view->cannon->CalculateAim(target);
        view->cannon->Shoot.Raise(view->cannon->CurrentAimingState());
    }
    void UseBooster(const char* booster) {
        const auto fiber = Fiber::Run(BoosterLogic::ResolveBooster(Resources::LoadTemplate(booster), view));
        for (int i = 0; i < 600 && !fiber->IsTerminated(); ++i) application->Frame();
        EXPECT_FALSE(UICamera::InputDisabled());
    }
    void FeedForNothing(GamePowers::Power& cat) {
        view->Session().PurchasedPower = &cat;
        Get<IGameEventManager>()->Emit(GameEventType::FreePowerClaimed);
        Play(0.1f);
        UseBooster("Boosters/CatRefill");
    }
    // Takes the shot that the lesson asks for, and tells how many cats it frees.
    int TakeTaughtShot() {
        const TutorialLogic& lesson = view->Session().Tutorial();
        for (int i = 0; i < 600 && !lesson.Teaches({TutorialStep::DismissType::Shoot}); ++i) application->Frame();
        if (!lesson.Teaches({TutorialStep::DismissType::Shoot})) return -1;
        Play(0.5f);
        const int before = view->Session().GetGoalPiecesRemaining();
        const ITutorialStep* step = lesson.CurrentStep();
        Shoot(vec2(view->Board().GetTile(lesson.Step()->pointAtTile).WorldPosition()));
        for (int i = 0; i < 900 && lesson.CurrentStep() == step; ++i) application->Frame();
        return before - view->Session().GetGoalPiecesRemaining();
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
    // The line is seen above the darkness, though nobody has touched anything yet.
    const auto isLineSeen = [&] {
        const int layer = UIViewManager::Instance().FindView<TutorialHintArrowView>()->Owner().Layer();
        return std::ranges::any_of(view->tracerDots->Owner().GetAllInTree<UISprite>(),
                                   [&](const UISprite* dot) { return dot->Owner().Layer() == layer; });
    };
    for (int i = 0; i < 180 && !isLineSeen(); ++i) application->Frame();
    EXPECT_TRUE(isLineSeen());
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
    Play(0.1f);
    hint.Owner().Send("ButtonClicked");
    hint.Owner().Send("ButtonClicked");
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
    FeedForNothing(cat);
    EXPECT_EQ(cookies, cat.MaxValue - 3);
    EXPECT_TRUE(cat.IsActivated);
    EXPECT_FALSE(view->Session().PurchasedPower);
    // The captain doesn't talk over the pause.
    view->OnPauseButtonClicked.Raise();
    Play(5);
    EXPECT_FALSE(IsTeaching());
    auto* pause = UIViewManager::Instance().FindView<PauseMenuView>();
    ASSERT_TRUE(pause);
    pause->Close(0);
    EXPECT_GE(TakeTaughtShot(), 3);
    ExpectFreePlay();

    // The cat became full by herself while the player was paying for it.
    view->Session().Powers().Reset();
    cat.AddValue(cat.MaxValue, MatchFlag::Red, vec3(0));
    cookies = 0;
    view->Session().PurchasedPower = &cat;
    UseBooster("Boosters/CatRefill");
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
    UseBooster("Boosters/CookieJar");
    EXPECT_EQ(cookies, cat.MaxValue / 2 + 1);
}

TEST_F(Lesson, IsFollowedByTheHandOfScripts) {
    Begin(7);
    EXPECT_TRUE(PlayLevel(*application, 1));
    EXPECT_EQ(view->Session().MovesUsed(), 1) << "it takes the biscuits that are offered for nothing";
}

// The board of each cat's first level is built for her.
TEST_F(Lesson, ShowsWhatEachCatCanDo) {
    for (const int level : {12, 20, 29}) {
        Begin(level);
        if (view->Session().Tutorial().Teaches({TutorialStep::DismissType::TapToContinueTight})) {  // a sea urchin
            Play(0.1f);
            UIViewManager::Instance().FindView<TutorialHintArrowView>()->Owner().Send("ButtonClicked");
            Play(0.5f);
        }
        FeedForNothing(*view->Session().Powers().AvailablePowers().front());
        EXPECT_GE(TakeTaughtShot(), 3) << "level " << level;
        ExpectFreePlay();
    }
    // Two balls feed two cats.
    Begin(13);
    TakeTaughtShot();
    TakeTaughtShot();
    Play(0.5f);
    const auto cats = view->Session().Powers().AvailablePowers();
    ASSERT_EQ(cats.size(), 2u);
    for (GamePowers::Power* cat : cats) {
        EXPECT_TRUE(cat->IsCharged());
        EXPECT_TRUE(IsTeaching());
        cat->Activate();
        Play(0.1f);
    }
    Play(0.5f);
    ExpectFreePlay();
}
