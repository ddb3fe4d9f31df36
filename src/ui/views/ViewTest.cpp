#include <gtest/gtest.h>

#include <unistd.h>

#include <fstream>

#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/ColorQuad.h"
#include "ui/NestedEnabler.h"
#include "ui/SafeArea.h"
#include "ui/UIButton.h"
#include "ui/UIViewManager.h"
#include "ui/ViewFrameworkForZarfUISystemBuilder.h"
#include "ui/ViewPresentation.h"

namespace {

std::string diary;
std::string Diary() { return std::exchange(diary, {}); }

class TestView : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>().Message("Pressed", &TestView::Pressed); }
    std::string Name() const { return Parameter<std::string>(0) ? *Parameter<std::string>(0) : "?"; }
    void Write(const std::string& what) {
        diary += Name() + "." + what + " ";
        if (what == actAt) action(*this);
    }
    // The moment at which the view runs `action`.
    static inline std::string actAt;
    static inline std::function<void(TestView&)> action;
    void ViewLoad(const ViewParameters&) override { Write("load"); }
    void ViewUnload() override { Write("unload"); }
    void ViewWillAppear() override { Write("willAppear"); }
    void ViewDidAppear() override { Write("didAppear"); }
    void ViewWillDisappear() override { Write("willDisappear"); }
    void ViewDidDisappear() override { Write("didDisappear"); }
    void ViewGotFocus() override { Write("gotFocus"); }
    void ViewLostFocus() override { Write("lostFocus"); }
    Routine AnimateOut() override { return FiberHelper::WaitForFrames(2); }
    void Pressed(const UIEvent& event) { diary += fmt::format("pressed{} ", std::any_cast<int>(event.payload)); }
};

class UnknownView : public UIView {
public:
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};

void RegisterTestView() { TypeRegistry::Add(MakeTypeModule<TestView>("view test")); }

struct ViewTest : testing::Test {
    ViewTest() {
        RegisterTestView();
        std::filesystem::create_directories(folder / "UI");
        std::ofstream(folder / "UI/TestView.xml")
            << R"(<Object name="TestView"><UIElement mSize="640 960"/><TestView poolingAmount="1"/>
            <Object name="Button" position="100 0"><UIElement mSize="50 50"/><BoxCollider/><UIButton receiver="@.!Pressed" ID="7"/></Object></Object>)";
        Resources::SetFolders({folder});
        Screen::SetSize(1080, 1920);
        manager = &UIViewManager::CreateInstance();
        Diary();
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            Input::NextFrame();
            scene.Frame();
        }
    }

    const std::filesystem::path folder = testing::TempDir();
    Scene scene;
    UIViewManager* manager = nullptr;
};

}  // namespace

TEST_F(ViewTest, TellsViewsWhatHappensToThemInOrder) {
    const auto a = manager->ShowView<TestView>(std::string("A"));
    EXPECT_EQ(Diary(), "A.load A.willAppear A.gotFocus ");
    Frames(3);
    EXPECT_EQ(Diary(), "A.didAppear ");
    const auto b = manager->ShowView<TestView>("B");
    EXPECT_EQ(Diary(), "B.load A.lostFocus B.willAppear B.gotFocus ");
    EXPECT_EQ(manager->GetViewLayerWithView(*a.View())->CameraLayer(), 20);
    EXPECT_EQ(manager->GetViewLayerWithView(*b.View())->CameraLayer(), 21);
    Frames(3);
    Diary();

    b->Close(1);
    EXPECT_EQ(Diary(), "B.willDisappear B.lostFocus ");
    EXPECT_EQ(b.ClosingNumber(), -1);
    Frames(6);
    EXPECT_EQ(Diary(), "B.didDisappear B.unload A.gotFocus ");
    EXPECT_EQ(b.ClosingNumber(), 1);
    EXPECT_EQ(manager->StackCount(), 1);
}

TEST_F(ViewTest, AViewFromThePoolClosesOnceThoughItWasClosedAtOnceBefore) {
    const auto first = manager->ShowView<TestView>(std::string("A"));
    Frames(3);
    manager->CloseAll();
    EXPECT_EQ(first.ClosingNumber(), 0);
    const auto second = manager->ShowView<TestView>(std::string("A"));
    Frames(3);
    Diary();
    second->Close(2);
    Frames(8);
    EXPECT_EQ(Diary(), "A.willDisappear A.lostFocus A.didDisappear A.unload ");
    EXPECT_EQ(second.ClosingNumber(), 2);
    EXPECT_EQ(manager->StackCount(), 0);
    std::string actions;  // as crash reports tell them
    for (const auto& [what, frame, views] : manager->RecentActions())
        actions += fmt::format("{} [{}], ", what, fmt::join(views, " "));
    EXPECT_EQ(actions,
              "Obtain:TestView [], CloseAll [TestView], Release:TestView [TestView], Obtain:TestView [], "
              "Release:TestView [TestView], ");
}

// Whatever happens to a view at any moment, it is released once, the routines that wait for it go on, and the next view
// is shown.
TEST_F(ViewTest, GoesInTheMiddleOfEachMoment) {
    int shown = 0, stacked = 0;
    const auto appears = manager->viewWillAppear.Subscribe([&](UIView&) { ++shown; });
    const auto disappears = manager->viewWillDisappear.Subscribe([&](UIView&) { --shown; });
    const auto push = manager->onViewStackPush.Subscribe([&](UIView&) { ++stacked; });
    const auto pop = manager->onViewStackPop.Subscribe([&](UIView&) { --stacked; });
    const auto tryAt = [&](const char* moment, const char* what, std::function<void(TestView&)> action) {
        SCOPED_TRACE(fmt::format("{} at {}", what, moment));
        TestView::actAt = moment;
        TestView::action = std::move(action);
        const auto view = manager->ShowView<TestView>("A");
        Frames(3);
        if (view.View() && !view->IsClosing()) view->Close(0);
        Frames(8);
        TestView::actAt.clear();
        EXPECT_EQ(manager->StackCount(), 0);
        EXPECT_EQ(view.ClosingNumber(), 0);
        EXPECT_LE(shown, 0);
        EXPECT_LE(stacked, 0);
        shown = stacked = 0;
        Diary();
        const auto next = manager->ShowView<TestView>("B");
        Frames(3);
        EXPECT_EQ(Diary(), "B.load B.willAppear B.gotFocus B.didAppear ");
        next->Close();
        Frames(8);
    };
    for (const char* moment :
         {"load", "willAppear", "gotFocus", "didAppear", "willDisappear", "lostFocus", "didDisappear", "unload"}) {
        tryAt(moment, "Close", [](TestView& view) { view.Close(); });
        tryAt(moment, "CloseAll", [](TestView&) { UIViewManager::Instance().CloseAll(); });
        tryAt(moment, "Destroy", [](TestView& view) { view.Owner().Destroy(); });
    }
    const Log::Capture complaints;
    const auto fail = [](auto&) { throw std::runtime_error("on purpose"); };
    for (const char* moment :
         {"willAppear", "gotFocus", "didAppear", "willDisappear", "lostFocus", "didDisappear", "unload"})
        tryAt(moment, "an error", fail);
    const Subscription failing[]{manager->viewWillAppear.Subscribe(fail), manager->viewWillDisappear.Subscribe(fail),
                                 manager->viewDidDisappear.Subscribe(fail), manager->onViewStackPush.Subscribe(fail),
                                 manager->onViewStackPop.Subscribe(fail)};
    tryAt("", "the error of a listener", [](TestView&) {});
}

TEST_F(ViewTest, WhatCannotBeLoadedStaysOnNoScreen) {
    manager->ShowView<TestView>("A")->Close();
    Frames(8);
    TestView::actAt = "load";
    TestView::action = [](TestView&) { throw std::runtime_error("on purpose"); };
    EXPECT_THROW(manager->ShowView<TestView>("B"), std::exception);
    TestView::actAt.clear();
    EXPECT_TRUE(manager->Owner().GetAllInTree<TestView>().empty());
    EXPECT_TRUE(manager->ShowView<TestView>("C").View());
}

TEST_F(ViewTest, TheSafeAreaIsRightThoughTheViewKeepsItsSize) {
    Screen::SetSize(640, 960);
    const auto prefab = SceneObject::MakeTemplate("Map");
    prefab->Add<UIElement>().SetSize({640, 960});
    prefab->Add<UIView>().ignoreSafeArea = true;
    SceneObject& room = SceneObject::Create("Room", prefab.get());
    room.Add<UISafeAreaElement>().autoSizing = UIAutoSizing::AllCorners;
    const UIView* view = manager->ShowViewFromPrefab(*prefab->Get<UIView>()).View();
    const UIElement& element = view->Owner().Find("Room")->Need<UIElement>();
    EXPECT_EQ(element.Size(), vec2(640, 930));
    Screen::SetSafeArea({0, 60, 640, 900});
    manager->onScreenChanged.Raise();
    EXPECT_EQ(element.Size(), vec2(640, 872));
    EXPECT_EQ(element.LocalPosition(), vec2(0, 16));
}

TEST_F(ViewTest, TheCornersOfAWideWindowAreReached) {
    Screen::SetSize(640, 960);
    const auto prefab = SceneObject::MakeTemplate("Story");
    prefab->Add<UIElement>().SetSize({640, 960});
    prefab->Add<UIView>().ignoreSafeArea = true;
    SceneObject& window = SceneObject::Create("Window", prefab.get());
    window.Add<UIWindowElement>().SetSize({640, 960});
    SceneObject& skip = SceneObject::Create("Skip", &window);
    skip.Add<UIElement>().SetSize({100, 40});
    skip.Need<UIElement>().autoSizing = UIAutoSizing::TopAnchor | UIAutoSizing::RightAnchor;
    skip.SetLocalPosition(vec3(270, 460, 0));
    const UIView* view = manager->ShowViewFromPrefab(*prefab->Get<UIView>()).View();
    Frames(1);
    const SceneObject& shown = *view->Owner().Find("Window/Skip");
    EXPECT_EQ(vec2(shown.LocalPosition()), vec2(270, 460));
    Screen::SetSize(640, 960, 160, 300);  // only the window has become wider
    Frames(1);
    EXPECT_EQ(vec2(shown.LocalPosition()), vec2(570, 460));
}

TEST_F(ViewTest, FitsTheViewIntoTheSafePartOfTheScreen) {
    const auto view = manager->ShowView<TestView>(std::string("A"));
    Frames(1);
    const UIViewLayer& layer = *manager->GetViewLayerWithView(*view.View());
    EXPECT_NEAR(view->Element().Size().y, 1101.63f, 0.01f);
    EXPECT_NEAR(layer.ViewCamera().orthographicSize, 568.889f, 0.01f);
    EXPECT_NEAR(layer.ViewCamera().Owner().LocalPosition().y, 18.074f, 0.01f);
    Screen::SetSize(1536, 2048);
    Frames(1);
    EXPECT_NEAR(view->Element().Size().x, 743.60f, 0.01f);
    EXPECT_NEAR(layer.ViewCamera().orthographicSize, 495.734f, 0.01f);
    Screen::SetSize(200, 0);
    Frames(1);
    EXPECT_NEAR(view->Element().Size().x, 743.60f, 0.01f);
}

TEST_F(ViewTest, ALaterViewIsDrawnAboveTheOneThatWasMovedToTheTop) {
    const auto moved = manager->ShowView<TestView>("A"), below = manager->ShowView<TestView>("B"),
               closed = manager->ShowView<TestView>("C");
    manager->MoveLayerToTop(*manager->GetViewLayerWithView(*moved.View()));
    manager->GetViewLayerWithView(*closed.View())->CloseInstantly();
    for (const char* name : {"D", "E"}) {
        const auto above = manager->ShowView<TestView>(name);
        EXPECT_LT(below->Owner().Layer(), moved->Owner().Layer());
        EXPECT_LT(moved->Owner().Layer(), above->Owner().Layer()) << name;
    }
}

TEST_F(ViewTest, AFingerPressesTheButtonOfTheTopViewOnly) {
    const auto below = manager->ShowView<TestView>(std::string("A"));
    const auto above = manager->ShowView<TestView>("B");
    Frames(3);
    Diary();
    const Camera& camera = manager->GetViewLayerWithView(*above.View())->ViewCamera();
    const auto tap = [&](vec3 place) {
        Input::MovePointer(camera.WorldToScreen(place));
        Frames(1);
        Input::Press(0);
        Input::Release(0);
        Frames(3);
    };
    tap(above->Owner().Find("Button")->Position());
    EXPECT_EQ(Diary(), "pressed7 ");
    UICamera::DisableInput();
    UICamera::DisableInput();
    UICamera::EnableInput();
    tap(above->Owner().Find("Button")->Position());
    EXPECT_EQ(Diary(), "");
    UICamera::EnableInput();
    above->Owner().Find("Button")->SetActive(false);
    tap(above->Owner().Find("Button")->Position());
    EXPECT_EQ(Diary(), "");  // the view above takes the tap, though it has nothing there
}

TEST_F(ViewTest, AClosingViewHearsNoTap) {
    const auto view = manager->ShowView<TestView>("A");
    Frames(3);
    view->Close(0);
    Diary();
    view->Owner().Find("Button")->Need<UIButton>().FireEvent();
    EXPECT_EQ(Diary(), "");
}

TEST_F(ViewTest, KeysPressTheTappedButtonUntilAViewCoversIt) {
    const auto below = manager->ShowView<TestView>(std::string("A"));
    Frames(3);
    UICamera::SetSelectedObject(below->Owner().Find("Button"));
    Diary();
    const auto strike = [&] {
        Input::Press(Key::Return);
        Input::Release(Key::Return);
        Frames(3);
        return Diary();
    };
    EXPECT_EQ(strike(), "pressed7 ");
    manager->ShowView<TestView>("B");
    Frames(3);
    Diary();
    EXPECT_EQ(strike(), "");
}

TEST_F(ViewTest, AViewThatComesWhileAKeyIsHeldEndsThePress) {
    const auto below = manager->ShowView<TestView>(std::string("A"));
    Frames(3);
    auto& button = below->Owner().Find("Button")->Need<UIButton>();
    int released = 0;
    const auto release = button.buttonReleased.Subscribe([&](UIButton&) { ++released; });
    UICamera::SetSelectedObject(&button.Owner());
    Input::Press(Key::Return);
    Frames(2);
    manager->ShowView<TestView>("B");
    EXPECT_EQ(released, 1);
    Diary();
    Input::Release(Key::Return);
    Frames(3);
    EXPECT_EQ(Diary(), "B.didAppear ");
}

TEST_F(ViewTest, AButtonIsPressedUpToItsEdgeThoughItGivesWay) {
    const auto view = manager->ShowView<TestView>(std::string("A"));
    SceneObject& button = *view->Owner().Find("Button");
    button.Add<AnimatedButton>();
    Frames(3);
    Diary();
    const Camera& camera = manager->GetViewLayerWithView(*view.View())->ViewCamera();
    Input::MovePointer(camera.WorldToScreen(button.Position() + vec3(24, 0, 0)));  // of 25 to each side
    for (int click = 0; click < 2; ++click) {  // the second one while the button still swings from the first
        Input::Press(0);
        Frames(10);
        EXPECT_LT(button.LocalScale().x, 0.95f);
        Input::Release(0);
        Frames(3);
        EXPECT_EQ(Diary(), "pressed7 ");
    }
}

TEST_F(ViewTest, AViewThatComesUnderTheFingerEndsThePress) {
    const auto below = manager->ShowView<TestView>(std::string("A"));
    Frames(3);
    const Camera& camera = manager->GetViewLayerWithView(*below.View())->ViewCamera();
    int cancelled = 0;
    auto& button = below->Owner().Find("Button")->Need<UIButton>();
    const auto released = button.buttonReleased.Subscribe([&](UIButton&) { ++cancelled; });
    Input::MovePointer(camera.WorldToScreen(button.Owner().Position()));
    Input::Press(0);
    Frames(2);
    manager->ShowView<TestView>("B");
    EXPECT_EQ(cancelled, 1);
    Diary();
    Input::Release(0);
    Frames(3);
    EXPECT_EQ(Diary(), "B.didAppear ");
}

TEST_F(ViewTest, WhoGoesToAnotherWindowLetsGoOfTheButton) {
    const auto view = manager->ShowView<TestView>(std::string("A"));
    Frames(3);
    Diary();
    const Camera& camera = manager->GetViewLayerWithView(*view.View())->ViewCamera();
    Input::MovePointer(camera.WorldToScreen(view->Owner().Find("Button")->Position()));
    Input::Press(0);
    Frames(2);
    scene.TellFocused(false);  // the release is never heard of
    Frames(2);
    EXPECT_EQ(Diary(), "");
    Input::Press(0);
    Input::Release(0);
    Frames(3);
    EXPECT_EQ(Diary(), "pressed7 ");
}

TEST_F(ViewTest, AWideWindowIsTouchedAlsoBesideTheScreen) {
    Screen::SetSize(640, 960, 160, 400);
    const auto view = manager->ShowView<TestView>(std::string("A"));
    view->Owner().Find("Button")->SetLocalPosition({500, 0, 0});
    Frames(3);
    Diary();
    const auto tap = [](float x) {
        Input::MovePointer({x, 480});
        Input::Press(0);
        Input::Release(0);
    };
    tap(320 + 500);
    Frames(3);
    EXPECT_EQ(Diary(), "pressed7 ");
    Screen::SetSize(640, 960);
    Frames(3);
    tap(320 + 500);
    Frames(3);
    EXPECT_EQ(Diary(), "");
}

TEST_F(ViewTest, AHeldButtonThatIsDisabledFiresNoMore) {
    SceneObject& object = SceneObject::Create("Plus");
    auto& button = object.Add<UIButton>();
    button.clickType = UIButton::ClickType::Hold;
    button.pressSpeedCurve = Curve::Linear(0, 10, 1, 10);
    int fired = 0;
    const auto clicks = button.clicked.Subscribe([&](UIButton&) { ++fired; });
    Frames(1);
    object.Send("OnPress", true);
    Frames(60);
    EXPECT_GT(fired, 5);
    button.SetEnabled(false);
    object.Send("OnPress", false);
    button.SetEnabled(true);
    fired = 0;
    Frames(60);
    EXPECT_EQ(fired, 0);
}

TEST_F(ViewTest, SwitchesViewsWhileTheScreenIsDark) {
    manager->ShowView<TestView>(std::string("A"));
    Frames(3);
    Diary();
    std::string order;
    const auto black =
        manager->onFadedToBlack.Subscribe([&] { order += fmt::format("black{} ", manager->FrontFill()); });
    manager->FadeAndSwitchView<TestView>(false, std::string("B"));
    EXPECT_TRUE(UICamera::InputDisabled());
    Frames(17);
    EXPECT_EQ(Diary(), "");
    Frames(4);
    EXPECT_EQ(order, "black1 ");
    EXPECT_EQ(Diary(), "A.willDisappear A.lostFocus A.didDisappear A.unload B.load B.willAppear B.gotFocus ");
    Frames(22);
    EXPECT_EQ(Diary(), "B.didAppear ");
    EXPECT_EQ(manager->FrontFill(), 0);
    EXPECT_FALSE(UICamera::InputDisabled());
}

TEST_F(ViewTest, AnOverlayThatDoesNotExistChangesNothing) {
    const auto view = manager->ShowView<TestView>("A");
    EXPECT_EQ(view->ObtainOverlay<UnknownView>(), nullptr);
    Screen::SetSize(1536, 2048);
    Frames(1);
    ASSERT_TRUE(view->ObtainOverlay<TestView>());
    EXPECT_EQ(view->ObtainOverlay<TestView>(), manager->FindOverlay<TestView>());
    TestView::actAt = "unload";  // a view asks for an overlay while it is being unloaded
    TestView::action = [](TestView& leaving) { leaving.ObtainOverlay<TestView>(); };
    view->Close();
    Frames(8);
    TestView::actAt.clear();
    EXPECT_EQ(manager->FindOverlay<TestView>(), nullptr);
    manager->ShowView<TestView>("B");
    const auto user = manager->ShowView<TestView>("C");
    ASSERT_TRUE(user->ObtainOverlay<TestView>());
    user->Close();
    Frames(8);
    EXPECT_EQ(manager->FindOverlay<TestView>(), nullptr) << "the one who is gone keeps it";
}

TEST_F(ViewTest, ShowsViewsByTheNameOfATemplateThatSomebodyBrought) {
    const auto first = SceneObject::MakeTemplate("Map"), second = SceneObject::MakeTemplate("Map");
    for (const auto& object : {first, second}) {
        object->Add<UIElement>().SetSize({640, 960});
        object->Add<TestView>().ignoreFocus = object == second;
    }
    EXPECT_THROW(manager->ShowView("Map", {}), std::exception);
    manager->AddNewViewToPool(*first->Get<UIView>());
    manager->AddNewViewToPool(*second->Get<UIView>());
    EXPECT_TRUE(manager->HasDynamicView("Map"));
    const auto shown = manager->ShowView("Map", {"A"});
    EXPECT_EQ(Diary(), "A.load A.willAppear A.gotFocus ");
    shown.View()->Close(3);
    Frames(8);
    EXPECT_EQ(shown.ClosingNumber(), 3);
    EXPECT_FALSE(shown.View());
    manager->AddOrReplaceView(*second->Get<UIView>());
    Diary();
    manager->ShowView("Map", {"B"});
    EXPECT_EQ(Diary(), "B.load B.willAppear ");
}

TEST_F(ViewTest, TemplatesAloneShowAndCloseAView) {
    std::ofstream(folder / "UI/Tea.xml") << R"(<Object name="Tea"><UIElement mSize="640 960"/><UIView/>
        <Object name="Cross"><UIButton receiver="@.!CloseClicked"/></Object></Object>)";
    std::ofstream(folder / "UI/Kitchen.xml") << R"(<Object name="Kitchen"><UIButton receiver="$UI/Tea"/></Object>)";
    Resources::SetFolders({folder});
    Resources::Clone("UI/Kitchen").Need<UIButton>().FireEvent();
    Frames(3);
    ASSERT_EQ(manager->GetViewNameStack(), std::vector<std::string>{"Tea"});
    manager->GetTopLayerView()->Owner().Find("Cross")->Need<UIButton>().FireEvent();
    Frames(3);
    EXPECT_EQ(manager->StackCount(), 0);
}

TEST_F(ViewTest, WindowsThatAreNotCoveredShowWhatIsForThem) {
    std::ofstream(folder / "UI/Deck.xml") << R"(<Object name="Deck">
        <ToggleBySafeArea hasSafeAreaPivot="@Covered" noSafeAreaPivot="@Free"/>
        <Object name="Covered"/><Object name="Free" active="false"/></Object>)";
    Resources::SetFolders({folder});
    SceneObject& deck = Resources::Clone("UI/Deck");
    EXPECT_FALSE(deck.Find("Covered")->IsActive());
    EXPECT_TRUE(deck.Find("Free")->IsActive());
}

TEST_F(ViewTest, OneThatIsShownOnceTakesItsTemplateWithIt) {
    const auto write = [&](const char* picture) {
        std::ofstream(folder / "UI/TestView.xml")
            << R"(<Object name="TestView"><UIElement mSize="640 960"/><TestView isShownOnce="true"/><Object name=")"
            << picture << R"("/></Object>)";
    };
    write("Dawn");
    Resources::SetFolders({folder});
    const auto first = manager->ShowView<TestView>("A");
    ASSERT_TRUE(first.View());
    write("Noon");
    // The template stays as long as one of its views is shown.
    EXPECT_TRUE(manager->ShowView<TestView>("B").View()->Owner().Find("Dawn"));
    manager->CloseAll();
    Frames(8);
    EXPECT_TRUE(manager->ShowView<TestView>("C").View()->Owner().Find("Noon"));
}

TEST_F(ViewTest, NothingStaysDarkAfterAFade) {
    const auto isCovered = [&] { return manager->Owner().Find("FadeObject")->IsActive(); };
    const auto fade = [&](float target) {
        Fiber::Run(manager->FadeCameraFrontFill(target));
        Frames(30);
    };
    const auto view = manager->ShowView<TestView>("A");
    fade(1);
    fade(0);
    view->Close();
    Frames(8);
    manager->ShowView<TestView>("B");
    EXPECT_FALSE(isCovered());
    manager->CloseAll();
    fade(1);
    fade(0);
    EXPECT_TRUE(isCovered());  // the fade has to fill the empty screen
    manager->ShowView<TestView>("C");
    EXPECT_FALSE(isCovered());
}

TEST_F(ViewTest, ModulesShowViewsOfTheirOwnWithoutTheManager) {
    const auto keeper = std::static_pointer_cast<UIViewManager>(manager->shared_from_this());
    const auto [views, layers, events] = ViewFrameworkForZarfUISystemBuilder({keeper}).Build();
    const auto write = [](const char* what) { return [what](UIView&) { diary += fmt::format("({}) ", what); }; };
    events->ViewDidShow().SubscribeForever(write("did show"));
    events->ViewWillShow().SubscribeForever(write("will show"));
    events->ViewWillHide().SubscribeForever(write("will hide"));
    events->ViewDidHide().SubscribeForever(write("did hide"));

    SceneObject& object = SceneObject::Create("own");
    object.Add<UIElement>().SetSize({640, 960});
    const Handle<TestView> view(&object.Add<TestView>());
    EXPECT_TRUE(Fiber::Run(views->WaitForAnimatingViews())->IsTerminated());
    views->ShowView(*view);
    EXPECT_EQ(Diary(), "?.load ?.willAppear (will show) (did show) ?.gotFocus ");
    EXPECT_EQ(layers->TopView(), view.Get());
    const auto waiting = Fiber::Run(views->WaitForAnimatingViews());
    EXPECT_FALSE(waiting->IsTerminated());
    Frames(5);
    EXPECT_TRUE(waiting->IsTerminated());
    Diary();

    views->CloseAndDestroyView(*view);
    views->CloseAndDestroyView(*view);
    Frames(8);
    EXPECT_EQ(Diary(), "?.willDisappear (will hide) ?.lostFocus ?.didDisappear (did hide) ");
    EXPECT_FALSE(view);
    EXPECT_EQ(layers->TopView(), nullptr);
}

TEST(NestedEnabler, IsOnWhenNobodyHoldsItOff) {
    NestedEnabler enabler;
    enabler += true;  // nobody holds it off, so this changes nothing
    enabler += false;
    enabler += false;
    enabler += true;
    EXPECT_FALSE(enabler);
    NestedEnabler copy = enabler;
    copy += true;
    EXPECT_TRUE(copy);
    EXPECT_FALSE(enabler);
    EXPECT_FALSE(NestedEnabler(false));
}

TEST(ViewOnScreenTest, ShowsADialogOnceItsPicturesAreRead) {
    const std::filesystem::path folder = testing::TempDir();
    std::filesystem::create_directories(folder / "UI");
    for (const char* name : {"Large.png", "Other.png"})
        ASSERT_TRUE(Texture(2048, 2048).Save(folder / name));  // takes longer than some frames
    std::ofstream(folder / "UI/TestView.xml")
        << R"(<Object name="TestView"><UIElement mSize="640 960"/><TestView/></Object>)";
    RegisterTestView();
    Resources::SetFolders({folder});
    Application application(
        {.title = "test", .width = 8, .height = 8, .isHeadless = true, .paintsEachFrame = true, .dataFolder = folder});
    Time::Reset();  // no frame waits for other threads
    auto& manager = UIViewManager::CreateInstance({}, 0);
    const auto isSeen = [&] {
        application.Frame();
        return Renderer::Current()->ReadWindow()->Pixels()[0] == 255;
    };
    manager.ShowView<TestView>();
    EXPECT_FALSE(isSeen());

    const auto showWhite = [&]() -> SceneObject& {
        auto& quad = manager.ShowView<TestView>()->Owner().Add<ColorQuad>();
        quad.SetSize({2000, 2000});
        quad.SetColor(Color::white);
        quad.Owner().Add<BoxCollider>().size = {2000, 2000, 1};
        return quad.Owner();
    };
    const auto other = Resources::Load<Texture>("Other");
    showWhite().Need<UIView>().Close();
    while (manager.StackCount() > 1) EXPECT_FALSE(isSeen()) << "it came only to go";

    const auto picture = Resources::Load<Texture>("Large");
    TestView::actAt = "gotFocus";
    TestView::action = [](TestView& user) {
        auto& bar = user.ObtainOverlay<TestView>()->Owner().Add<ColorQuad>();
        bar.SetSize({2000, 2000});
        bar.SetColor(Color::white);
    };
    const SceneObject& dialog = showWhite();
    TestView::actAt.clear();
    while (!isSeen()) EXPECT_FALSE(UICamera::HoveredObject()) << "nobody taps what he doesn't see";
    for (int frame = 0; frame < 3; ++frame) application.Frame();
    EXPECT_EQ(UICamera::HoveredObject(), &dialog);
    EXPECT_FALSE(Renderer::IsReadingPictures());
}
