#include "presentation/tutorials/Tutorials.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "cloud/sync/UserSettingsManager.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/assets/Resources.h"
#include "engine/input/Input.h"
#include "ui/UIScrollablePanel.h"

namespace {

struct LateView final : UIView, ITutorialViewReady {
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};

struct Words final : Component, TutorialElementKeywordReplacer::IExtension {
    static void Describe(auto& type) { type.template Extends<Component>(); }
    std::string GetID() const override { return "words"; }
    std::map<std::string, std::string> GetKeywordReplacements() const override { return {{"name", "Mia"}}; }
};

// A view with a chest, and tours that speak of it with the words of the sample page.
class TutorialsTest : public testing::Test {
protected:
    Application application{
        {.title = "tours", .width = 90, .height = 160, .isHeadless = true, .dataFolder = testing::TempDir()}};
    std::shared_ptr<UserSettingsManager> settings;
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<TutorialsDatabase> database = std::make_shared<TutorialsDatabase>();
    std::shared_ptr<TutorialConditionRegistry> conditions = std::make_shared<TutorialConditionRegistry>();
    std::shared_ptr<ITutorialPersistence> persistence;
    std::shared_ptr<Tutorials> tours;
    std::shared_ptr<SceneObject> harbour = SceneObject::MakeTemplate("HarbourView");

    TutorialsTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
        UIViewManager::CreateInstance();
        harbour->Add<UIElement>().SetSize({640, 960});
        harbour->Add<UIView>();
        const auto safe = SceneObject::MakeTemplate("Safe"), chest = SceneObject::MakeTemplate("Chest");
        safe->SetParent(harbour.get());
        chest->SetParent(safe.get());
        chest->Add<UIElement>().SetSize({200, 200});
        chest->Add<BoxCollider>();
        chest->Add<UIButton>();
        Restart();
    }

    // Starts the game again, as after it was killed.
    void Restart() {
        tours = nullptr;
        if (UIViewManager::Exists()) UIViewManager::Instance().CloseAll();
        const auto all = std::make_shared<TutorialDatabase>(database);
        const auto models = std::make_shared<TutorialModelRegistry>();
        models->AddModel(std::make_shared<DefaultTutorialModel>());
        persistence = std::make_shared<TutorialPersistence>(settings, all, models);
        tours = std::make_shared<Tutorials>(UIViewManager::Instance(), all, persistence, conditions, models, analytics);
    }
    TutorialDefinition& AddTour(const std::string& id, std::vector<std::string> steps) {
        auto tour = std::make_shared<TutorialDefinition>();
        tour->persistId = id;
        tour->persistBehaviour = TutorialPersistBehaviour::OnFinish;
        for (const std::string& step : steps) tour->steps.push_back({step, "Harbour", "Tutorials/TourSample/" + step});
        database->tutorialDefinitions.push_back(tour);
        return *tour;
    }

    UIView& Show() { return *UIViewManager::Instance().ShowViewFromPrefab(harbour->Need<UIView>()).View(); }
    void Play(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i) application.Frame();
    }
    void PressAnywhere() {
        Input::Press(0);
        application.Frame();
        Input::Release(0);
        Play(1);
    }
    static UIView* StepView() {
        UIView* top = UIViewManager::Instance().GetTopLayerView();
        return top && top->Owner().Name() == "StepView" ? top : nullptr;
    }
    static std::string Step() { return StepView() ? StepView()->Owner().Children().front()->Name() : ""; }
};

}  // namespace

TEST_F(TutorialsTest, LeavesTheViewAsItWas) {
    AddTour("chest", {"Welcome", "Chest"});
    UIView& view = Show();
    auto& chest = view.Owner().Find("Safe/Chest")->Need<UIButton>();
    Play(1);
    EXPECT_EQ(Step(), "Welcome");
    EXPECT_FALSE(chest.IsEnabled());
    PressAnywhere();
    EXPECT_EQ(Step(), "Chest");
    EXPECT_TRUE(chest.IsEnabled());
    // The captain stands in front of the chest.
    EXPECT_LT(StepView()->Owner().Children().front()->Position().z, chest.Owner().Position().z - 50);
    PressAnywhere();
    EXPECT_EQ(Step(), "Chest");
    EXPECT_FALSE(persistence->HasCompletedTutorial("chest"));
    chest.FireEvent();
    Play(1);
    EXPECT_EQ(Step(), "");
    EXPECT_TRUE(chest.IsEnabled());
    EXPECT_FALSE(UICamera::InputDisabled());
    EXPECT_TRUE(persistence->HasCompletedTutorial("chest"));
    EXPECT_FALSE(tours->RunningTutorial());
    std::string told;
    for (const auto& event : analytics->events) told += event.name + " ";
    EXPECT_EQ(told, "tutorialStarted tutorialStep tutorialStep tutorialStep tutorialStep tutorialEnded ");
}

TEST_F(TutorialsTest, LetsNothingRollAwayBehindTheDarkness) {
    AddTour("chest", {"Chest"});
    UIView& view = Show();
    SceneObject& place = SceneObject::Create("List", &view.Owner());
    place.Add<UIElement>().SetSize({200, 200});
    auto& list = place.Add<UIScrollablePanel>();
    list.isMouseScrollable = true;
    list.SetTotalContentSize(2000, 200);
    const auto rolls = [&] {
        const vec2 before = list.ActualScrollOffset();
        place.Send("OnScroll", -1.0f);
        Play(0.2f);
        return list.ActualScrollOffset() != before;
    };
    Play(1);
    EXPECT_EQ(Step(), "Chest");
    EXPECT_FALSE(rolls());
    view.Owner().Find("Safe/Chest")->Need<UIButton>().FireEvent();
    Play(1);
    EXPECT_TRUE(rolls());
}

// The stage that it was given is gone when its routine begins.
TEST_F(TutorialsTest, KnowsItsStageWhileItWaitsForAPress) {
    const Handle<UIView> view = &Show();
    auto& step = SceneObject::Create("step").Add<TutorialCompleteStepOnAnyPress>();
    Fiber waiting(FiberBucket::Manual);
    const auto begin = [&] { waiting.Start(step.WaitForCompleteStepCondition({view, view, {}})); };
    begin();
    EXPECT_TRUE(waiting.Step());
    waiting.Terminate();
}

// The chest's button switches itself off when it is tapped, like a gift that was taken. In the second run it was off
// before.
TEST_F(TutorialsTest, LeavesButtonsOff) {
    AddTour("chest", {"Chest", "Welcome"}).persistBehaviour = TutorialPersistBehaviour::Never;
    for (const bool wasOff : {false, true}) {
        harbour->Find("Safe/Chest")->Need<UIButton>().SetEnabled(!wasOff);
        auto& chest = Show().Owner().Find("Safe/Chest")->Need<UIButton>();
        const Subscription taken = chest.clicked.Subscribe([wasOff](UIButton& button) { button.SetEnabled(wasOff); });
        Play(1);
        EXPECT_TRUE(chest.IsEnabled());
        chest.FireEvent();
        Play(1);
        EXPECT_EQ(Step(), "Welcome");
        PressAnywhere();
        EXPECT_FALSE(chest.IsEnabled());
        Restart();
    }
}

TEST_F(TutorialsTest, LeavesNobodyInTheDark) {
    AddTour("chest", {"Chest", "Welcome"});
    const auto cross = SceneObject::MakeTemplate("Cross");
    cross->SetParent(harbour.get());
    cross->Add<UIElement>();
    cross->Add<UIButton>().clickOnEscapeKey = true;
    UIView* view = &Show();
    Play(1);
    ASSERT_EQ(Step(), "Chest");

    // Another window.
    Screen::SetSize(160, 120);
    Play(0.2f);
    EXPECT_TRUE(AlmostEqual(StepView()->Element().Size(), view->Element().Size()));

    // The view closes by itself, together with all others, or with the back key. The step waits until it comes back.
    const std::function<void()> ways[]{
        [&] { view->Close(0); }, [] { UIViewManager::Instance().CloseAll(); },
        [&] {
            const Subscription leaving =
                view->Owner().Find("Cross")->Need<UIButton>().clicked.Subscribe([view](UIButton&) { view->Close(0); });
            Input::Press(Key::Escape);
            Play(0.1f);
            Input::Release(Key::Escape);
        }};
    for (const auto& leave : ways) {
        leave();
        Play(1);
        EXPECT_EQ(UIViewManager::Instance().StackCount(), 0);
        EXPECT_FALSE(UICamera::InputDisabled());
        view = &Show();
        Play(1);
        ASSERT_EQ(Step(), "Chest");
    }

    // The button that should be touched is destroyed. Any press will do then, except one on a dialog above.
    view->Owner().Find("Safe/Chest")->Destroy();
    Play(0.2f);
    EXPECT_TRUE(UICamera::InputDisabled());
    UIView& dialog = Show();
    Play(0.2f);
    EXPECT_FALSE(UICamera::InputDisabled());
    PressAnywhere();
    dialog.Close(0);
    Play(1);
    EXPECT_EQ(Step(), "Chest");
    PressAnywhere();
    EXPECT_EQ(Step(), "Welcome");
    PressAnywhere();
    EXPECT_EQ(Step(), "");
    EXPECT_FALSE(UICamera::InputDisabled());
}

TEST_F(TutorialsTest, PointsAtButtonsThatSwellWhileTheyWait) {
    AddTour("chest", {"Chest"});
    SceneObject& chest = *Show().Owner().Find("Safe/Chest");
    for (int i = 0; i < 16; ++i) {
        chest.SetLocalScale(i % 2 == 0 ? 1 : 1.03f);
        Play(0.2f);
    }
    EXPECT_TRUE(StepView()->Owner().GetInTree<TutorialFinger>()->Owner().Find("Ping")->IsActive());
}

TEST_F(TutorialsTest, HoldsOthersBackUntilItsViewReturns) {
    AddTour("chest", {"Welcome", "Chest"});
    AddTour("quay", {"Settings"}).steps.front().viewName = "Quay";
    const auto quay = SceneObject::MakeTemplate("QuayView");
    quay->Add<UIElement>().SetSize({640, 960});
    quay->Add<UIView>();
    UIView& harbour = Show();
    Play(1);
    PressAnywhere();
    harbour.Close(0);
    Play(1);
    UIViewManager::Instance().ShowViewFromPrefab(quay->Need<UIView>());
    Play(1);
    EXPECT_EQ(tours->RunningTutorial()->persistId, "chest");
    Show();
    Play(1);
    EXPECT_EQ(Step(), "Chest") << "it goes on where it was left";
}

TEST_F(TutorialsTest, TellsTheCaptainWhatIsKnownOnlyThen) {
    UIView& view = Show();
    SceneObject& step = Resources::Clone("Tutorials/TourSample/Welcome", &view.Owner());
    step.Add<Words>();
    auto& guide = *step.GetInTree<TutorialGuide>();
    EXPECT_TRUE(InstantiatorBase::SetProperty(guide.Owner(), "Message", "Ahoy, {name}!"));
    guide.SetupElement({.stepView = &view, .overlay = &view, .darkness = nullptr});
    EXPECT_EQ(step.GetInTree<TutorialSpeechBubble>()->Message(), "Ahoy, Mia!");
}

TEST_F(TutorialsTest, WaitsForViewsThatNeedTime) {
    AddTour("chest", {"Welcome"});
    const auto late = SceneObject::MakeTemplate("HarbourView");
    late->Add<UIElement>().SetSize({640, 960});
    const auto& prefab = late->Add<LateView>();
    auto& view = dynamic_cast<LateView&>(*UIViewManager::Instance().ShowViewFromPrefab(prefab).View());
    // Another view opens and closes meanwhile.
    UIViewManager::Instance().ShowViewFromPrefab(prefab).View()->Close(0);
    Play(1);
    EXPECT_EQ(Step(), "");
    view.OnViewReady.Raise();
    Play(1);
    EXPECT_EQ(Step(), "Welcome");
}

TEST_F(TutorialsTest, ComesBackUntilItIsKnown) {
    const Log::Capture complaints;
    AddTour("off", {"Welcome"}).tutorialConditionId = "nobody knows this";
    AddTour("once", {"Welcome"}).persistBehaviour = TutorialPersistBehaviour::OnStart;
    AddTour("finish", {"Welcome", "Settings"});
    const auto begins = [&] {
        Show();
        Play(1);
        const auto running = tours->RunningTutorial();
        return running ? running->persistId : "";
    };
    EXPECT_EQ(begins(), "once");
    Restart();
    EXPECT_EQ(begins(), "finish");
    PressAnywhere();
    Restart();
    EXPECT_EQ(begins(), "finish");
    PressAnywhere();
    PressAnywhere();
    Restart();
    EXPECT_EQ(begins(), "");

    // A tour that is known on another device is known here, too.
    auto& state = settings->GetSettings<TutorialPersistableState>();
    state.MergeFromOther({{"finish", "elsewhere"}}, nullptr);
    EXPECT_EQ(state.completedTutorials, (std::vector<std::string>{"once", "finish", "elsewhere"}));
}
