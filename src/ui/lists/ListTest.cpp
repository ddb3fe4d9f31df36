#include <gtest/gtest.h>

#include "engine/app/Screen.h"
#include "engine/render/ClipArea.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIPickerPanel.h"
#include "ui/UIViewManager.h"
#include "ui/lists/Scrollbar.h"
#include "ui/lists/UIVirtualListPanel.h"

namespace {

// A list in a view on a screen of 1 pixel a unit, and a finger.
struct ListTest : testing::Test {
    ListTest() {
        manager = &UIViewManager::CreateInstance();
        object = &SceneObject::Create("View");
        object->Add<UIElement>().SetSize({640, 960});
        UIView& view = object->Add<UIView>();
        view.ignoreSafeArea = true;
        manager->ShowViewInstance(view, {});
        Frames(3);
    }

    template <class Panel>
    Panel& AddPanel(vec2 size) {
        SceneObject& place = SceneObject::Create("List", object);
        place.SetLayer(object->Layer());
        place.Add<UIElement>().SetSize(size);
        place.Add<BoxCollider>().size = vec3(size, 20);
        Panel& panel = place.Add<Panel>();
        panel.scrollAxis = ScrollAxis::Vertical;
        panel.startFromTop = true;
        return panel;
    }
    static UIElement& MakeCell(vec2 size, std::string name = "Cell") {
        UIElement& cell = SceneObject::Create(std::move(name)).Add<UIElement>();
        cell.SetSize(size);
        return cell;
    }
    static void Fill(UIListPanelBase& panel, int count, vec2 size) {
        panel.BeginAdding();
        for (int i = 0; i < count; ++i) panel.AddToContent(MakeCell(size, std::to_string(i)));
        panel.EndAdding();
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            Input::NextFrame();
            scene.Frame();
        }
    }
    // Moves the pointer. The place is given in units from the middle of the view.
    void Move(vec2 place) {
        Input::MovePointer(place + vec2(320, 480));
        Frames(1);
    }
    void Press(vec2 place) {
        Move(place);
        Input::Press(0);
        Frames(1);
    }
    void Release() {
        Input::Release(0);
        Frames(1);
    }

    Scene scene;
    UIViewManager* manager = nullptr;
    SceneObject* object = nullptr;
};

struct Row : Component {
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Message("OnPress", &Row::OnPress)
            .Message("OnClick", &Row::OnClick)
            .Message("OnPressCancelled", &Row::Cancelled);
    }
    void OnPress(bool isDown) { diary += isDown ? "down " : "up "; }
    void OnClick() { diary += "click "; }
    void Cancelled() { diary += "cancelled "; }
    static inline std::string diary;
    static std::string Diary() { return std::exchange(diary, {}); }
};

std::vector<float> Heights(UIScrollablePanel& panel) {
    std::vector<float> heights;
    for (const auto& child : panel.ScrollRoot().Children()) heights.push_back(child->LocalPosition().y);
    return heights;
}

}  // namespace

TEST_F(ListTest, AListThatIsPulledTooFarSpringsBack) {
    auto& panel = AddPanel<UIListPanel>({200, 100});
    panel.paddingAmount = 10;
    Fill(panel, 3, {80, 40});
    EXPECT_EQ(panel.TotalContentSize(), vec2(200, 140));
    EXPECT_EQ(Heights(panel), (std::vector<float>{120, 70, 20}));
    EXPECT_EQ(panel.ActualScrollOffset(), vec2(-100, -90));

    Press({0, 40});
    Move({0, 24});  // starts the drag
    Move({0, -16});
    EXPECT_NEAR(panel.ActualScrollOffset().y, -130, 0.01f);
    Frames(1);
    EXPECT_NEAR(panel.ActualScrollOffset().y, -130, 0.01f);
    Release();
    for (const float y : {-134.667f, -134.864f, -133.047f}) {
        EXPECT_NEAR(panel.ActualScrollOffset().y, y, 0.001f);
        Frames(1);
    }
    Frames(55);
    EXPECT_NEAR(panel.ActualScrollOffset().y, -90, 0.5f);
}

TEST_F(ListTest, AFingerScrollsTapsAndStopsAList) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 50, {200, 50});
    for (const auto& child : panel.ScrollRoot().Children()) {
        child->Add<BoxCollider>();
        child->Add<Row>();
        child->Get<UIElement>()->SizeChanged();
    }
    const auto offset = [&] { return panel.ActualScrollOffset().y; };
    const float top = offset();
    Frames(1);
    Row::Diary();

    // The pointer reaches a row though another object lies between them, and doesn't reach that object at all.
    SceneObject& between = SceneObject::Create("between", object);
    between.SetLayer(object->Layer());
    between.SetLocalPosition({0, 0, -5});
    between.Add<UIElement>().SetSize({640, 960});
    between.Add<BoxCollider>().size = {640, 960, 1};
    between.Add<Row>();
    Press({0, 0});
    Release();
    EXPECT_EQ(Row::Diary(), "down up click ");
    panel.ScrollRoot().SetActive(false);
    Press({0, 0});
    Release();
    EXPECT_EQ(Row::Diary(), "");
    panel.ScrollRoot().SetActive(true);

    Press({0, 0});
    Move({90, 10});  // a sideways drag doesn't scroll, but is no tap either
    EXPECT_EQ(Row::Diary(), "down up ");
    Release();
    Frames(5);
    EXPECT_EQ(Row::Diary(), "");
    EXPECT_NEAR(offset(), top, 12);

    const auto fling = [&] {
        Press({0, -100});
        for (int i = 1; i <= 6; ++i) Move({0, -100 + 25 * i});
    };
    fling();
    Release();
    const float released = offset();
    EXPECT_GT(released, top + 80);
    Frames(20);
    EXPECT_GT(offset(), released + 200);  // it slides on
    Row::Diary();
    Press({0, 0});
    const float stopped = offset();
    Release();
    Frames(10);
    EXPECT_EQ(offset(), stopped);
    EXPECT_EQ(Row::Diary(), "");  // a finger that stops a rolling list doesn't click a row

    // The input is switched off in the middle of a drag, and the finger is lifted meanwhile.
    fling();
    UICamera::DisableInput();
    Frames(1);
    EXPECT_FALSE(panel.IsDragging());
    Move({0, -400});
    Input::Release(0);
    Frames(400);
    const float resting = offset();
    UICamera::EnableInput();
    Move({0, 300});
    Frames(5);
    EXPECT_NEAR(offset(), resting, 1);
    Row::Diary();
    Press({0, 0});
    UICamera::DisableInput();
    Release();
    UICamera::EnableInput();
    Frames(2);
    EXPECT_EQ(Row::Diary(), "down cancelled ");

    // The list keeps only the rows in sight.
    int visible = 0;
    for (const auto& child : panel.ScrollRoot().Children()) visible += child->IsActive();
    EXPECT_GE(visible, 8);
    EXPECT_LE(visible, 9);
}

TEST_F(ListTest, RollsAsFarOnASlowComputer) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 200, {200, 50});
    const float top = panel.ActualScrollOffset().y;
    // A finger flicks 200 units up, or the wheel is turned, and the list comes to rest.
    const auto roll = [&](float flick, float frame) {
        panel.SetScroll({0, top});
        const auto pass = [&] {
            Input::NextFrame();
            scene.Frame(frame);
        };
        Input::MovePointer({320, 380});
        pass();
        flick > 0 ? Input::Press(0) : Input::Turn(1);
        for (float time = frame / 2; time < flick + 5; time += frame) {
            Input::MovePointer({320, 380 + 200 * std::min(1.0f, time / std::max(flick, 0.01f))});
            if (time >= flick) Input::Release(0);
            pass();
        }
        return panel.ActualScrollOffset().y - top;
    };
    panel.isMouseScrollable = true;
    for (const float flick : {0.0f, 0.1f, 0.3f}) {
        const float usual = roll(flick, 1.0f / 60);
        EXPECT_GT(usual, 300);
        for (const float rate : {12.0f, 20.0f, 75.0f})
            EXPECT_NEAR(roll(flick, 1 / rate) / usual, 1, 0.3f) << flick << " " << rate;
    }

    // The wheel is turned quickly, 40 times a second. Fingers on a touchpad turn it by fractions.
    const auto turn = [&](float part, int perFrame, float frame) {
        panel.SetScroll({0, top});
        for (float time = 0; time < 5; time += frame) {
            for (int i = 0; time < 0.49f && i < perFrame; ++i) Input::Turn(part);
            Input::NextFrame();
            scene.Frame(frame);
        }
        return panel.ActualScrollOffset().y - top;
    };
    for (const float part : {1.0f, 0.2f}) EXPECT_NEAR(turn(part, 4, 0.1f) / turn(part, 1, 0.025f), 1, 0.2f) << part;

    // A flick of three long frames rolls as far up as down.
    const auto flick = [&](float way) {
        panel.SetScroll({0, top + 3000});
        const float start = panel.ActualScrollOffset().y;
        Input::MovePointer({320, 480});
        Input::Press(0);
        for (int i = 0; i < 100; ++i) {
            Input::NextFrame();
            scene.Frame(0.05f);
            if (i < 3) Input::MovePointer({320, 480 + way * static_cast<float>(i + 1) / 3});
            if (i == 2) Input::Release(0);
        }
        return panel.ActualScrollOffset().y - start;
    };
    EXPECT_NEAR(flick(200), -flick(-200), 1);

    // The whole flick may pass while the game stands still for a moment.
    panel.SetScroll({0, top});
    Input::MovePointer({320, 380});
    Input::Press(0);
    Input::MovePointer({320, 580});
    Input::Release(0);
    for (int i = 0; i < 300; ++i) {
        Input::NextFrame();
        scene.Frame(i == 0 ? 0.3f : 1.0f / 60);
    }
    EXPECT_NEAR(panel.ActualScrollOffset().y, top + 1000, 500);

    // Nor does it show more of what lies beyond its end.
    panel.SetScroll({0, top + 50});
    Input::Turn(-5);
    for (int i = 0; i < 20; ++i) {
        Input::NextFrame();
        scene.Frame(0.1f);
        EXPECT_GE(panel.ActualScrollOffset().y, top - 50);
    }
    EXPECT_NEAR(panel.ActualScrollOffset().y, top, 1);
}

TEST_F(ListTest, OnlyTheRowThatWasTouchedIsClicked) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    const auto fill = [&] {
        Fill(panel, 8, {200, 50});
        for (const auto& child : panel.ScrollRoot().Children()) {
            child->Add<BoxCollider>();
            child->Add<Row>();
            child->Get<UIElement>()->SizeChanged();
        }
        Frames(1);
    };
    fill();
    Press({0, 0});
    EXPECT_EQ(Row::Diary(), "down ");
    fill();  // as when an answer arrives
    Release();
    EXPECT_EQ(Row::Diary(), "");
    Press({0, 0});
    Release();
    EXPECT_EQ(Row::Diary(), "down up click ");

    Press({0, 3});
    Move({0, -5});  // over the edge to the next row, which is no drag yet
    Release();
    EXPECT_EQ(Row::Diary(), "down up ");
}

TEST_F(ListTest, ASecondFingerAndTheWorldOutsideChangeNothing) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 50, {200, 50});
    const float top = panel.ActualScrollOffset().y;
    Press({0, -100});
    Move({0, -80});
    Input::MoveTouch({.id = 2, .phase = Touch::Phase::Began, .position = {300, 300}});
    Move({0, 0});
    Input::MoveTouch({.id = 2, .phase = Touch::Phase::Ended, .position = {300, 700}});
    Input::Press(1);  // the second button of the mouse
    Input::Release(1);
    Frames(2);
    EXPECT_TRUE(panel.IsDragging());
    EXPECT_NEAR(panel.ActualScrollOffset().y, top + 80, 0.01f);
    Move({0, 2000});
    Release();
    EXPECT_FALSE(panel.IsDragging());
    Frames(600);
    EXPECT_NEAR(panel.ActualScrollOffset().y, -200, 0.5f);  // the end of the list
}

TEST_F(ListTest, TheWheelScrolls) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    panel.mouseScrollSpeed = -8;
    Fill(panel, 50, {200, 50});
    const float top = panel.ActualScrollOffset().y;
    Move({0, 0});
    Frames(3);
    Input::Turn(-1);
    Frames(100);
    EXPECT_EQ(panel.ActualScrollOffset().y, top);
    panel.isMouseScrollable = true;
    Input::Turn(-1);
    Frames(100);
    EXPECT_GT(panel.ActualScrollOffset().y, top + 100);

    for (const auto& child : panel.ScrollRoot().Children()) {
        child->Add<Row>();
        child->Add<BoxCollider>().size = {200, 50, 1};
    }
    Row::Diary();
    Input::Turn(-1);
    Frames(20);  // quicker than the list comes to rest
    Press({0, 0});
    Frames(5);
    Release();
    EXPECT_EQ(Row::Diary(), "down up click ");

    // The player turns it, and then taps what leads to another place, as his own row does at the edge of a ranking.
    Input::Turn(-1);
    Frames(5);
    const float target = panel.ActualScrollOffset().y + 200;
    panel.SetScrollAnimated({0, target}, 0.25f, {});
    Frames(60);
    EXPECT_EQ(panel.ActualScrollOffset().y, target);

    // Who turns it while the list is on its way stops that, as a finger does.
    panel.SetScrollAnimated({0, top}, 10);
    Frames(5);
    Input::Turn(-1);
    Frames(100);
    EXPECT_GT(panel.ActualScrollOffset().y, target + 50);
}

TEST_F(ListTest, KeepsItsPlaceAndWidthWhenTheWindowChanges) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 50, {200, 50});
    panel.Element().SetSizeAndDoLayout({260, 600});
    Frames(2);
    const SceneObject& first = *panel.ScrollRoot().Children()[0];
    EXPECT_NEAR(first.Position().y + 25, 300, 0.01f);
    EXPECT_NEAR(first.Position().x, 0, 0.01f);
    EXPECT_NEAR(GetElementSize(first).x, 260, 0.01f);
    EXPECT_NEAR(GetElementSize(first).y, 50, 0.001f);
}

TEST_F(ListTest, AVeryLongListLooksOnlyAtWhatChanges) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 500, {200, 50});
    panel.PrepareOptimization();
    const auto expectRowsFrom = [&](int first) {
        for (int i = 0; i < 500; ++i) {
            const bool isSeen = panel.ScrollRoot().Children()[static_cast<std::size_t>(i)]->IsActive();
            EXPECT_EQ(isSeen, i >= first && i < first + 9) << i;
        }
    };
    const float top = panel.ActualScrollOffset().y;
    panel.SetScroll({0, top + 160});
    expectRowsFrom(3);
    std::string news;
    const auto listening = panel.onCellVisibilityChanged.Subscribe(
        [&](UIElement& cell, bool isVisible) { news += (isVisible ? "+" : "-") + cell.Owner().Name() + " "; });
    panel.JumpToTarget({0, top + 260});
    expectRowsFrom(5);
    EXPECT_EQ(news, "-3 -4 +12 +13 ");
    panel.JumpToTarget({0, top + 500 * 50 - 400 - 10});
    expectRowsFrom(491);
}

TEST_F(ListTest, AJumpHidesWhatWasSeenBefore) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 100, {200, 50});
    panel.forceVisibilityUpdate = true;
    const auto countSeen = [&] {
        return std::ranges::count_if(panel.ScrollRoot().Children(), [](const auto& cell) { return cell->IsActive(); });
    };
    const float top = panel.ActualScrollOffset().y;
    panel.PrepareOptimization();
    panel.JumpToTarget({0, top + 2010});
    EXPECT_EQ(countSeen(), 9);
    panel.Element().SetSizeAndDoLayout({200, 600});
    EXPECT_EQ(countSeen(), 13);
    panel.JumpToTarget({0, top + 110});
    EXPECT_EQ(countSeen(), 13);
}

TEST_F(ListTest, ShowsWhatLiesBesideItInAWideWindow) {
    for (const int margin : {0, 300}) {
        Screen::SetSize(640, 960, 160, margin);
        auto& panel = AddPanel<UIScrollablePanel>({640, 960});
        SceneObject& beside = SceneObject::Create("Sea", &panel.ScrollRoot());
        beside.SetLocalPosition({500, 0, 0});
        beside.Add<UIElement>().SetSize({300, 300});
        panel.PrepareOptimization();
        panel.JumpToTarget({0, 1});
        EXPECT_EQ(beside.IsActive(), margin > 0);
    }
}

TEST_F(ListTest, MovesInWholePixelsWhereItIsAskedTo) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 50, {200, 50});
    panel.pixelPerfectCamera = panel.ViewCamera();  // the camera shows two units a pixel
    Screen::SetSize(320, 480);
    panel.SetScroll({0, -1000.5f});
    EXPECT_EQ(panel.ActualScrollOffset().y, -1000.5f);
    EXPECT_EQ(panel.ScrollRoot().LocalPosition().y, -1002);
    panel.customScrollChecker = [](vec2) { return vec2(0, -30); };
    panel.SetScroll({0, -900});
    EXPECT_EQ(panel.ScrollRoot().LocalPosition().y, -30);
}

TEST_F(ListTest, WhatIsCutOffCannotBeTouched) {
    auto& panel = AddPanel<UIListPanel>({200, 100});
    panel.Owner().Add<ClipArea>().size = panel.Size();
    Fill(panel, 5, {200, 60});
    SceneObject& second = *panel.ScrollRoot().Children()[1];
    second.Add<BoxCollider>();
    second.Add<Row>();
    second.Get<UIElement>()->SizeChanged();
    Frames(2);
    Row::Diary();
    Press({0, -45});
    Release();
    EXPECT_EQ(Row::Diary(), "down up click ");
    Press({0, -60});
    Release();
    EXPECT_EQ(Row::Diary(), "");
}

TEST_F(ListTest, GoesToACellAndRefusesOneThatIsNotThere) {
    auto& panel = AddPanel<UIListPanel>({200, 100});
    Fill(panel, 20, {200, 50});
    panel.SetScrollToItem(10);
    EXPECT_NEAR(panel.ScrollRoot().Children()[10]->Position().y, 0, 0.01f);
    panel.SetScrollAnimated({0, 0}, 10);
    panel.SetScrollAnimated(-panel.TotalContentSize(), 0.1f);  // the later of two calls counts
    Frames(12);
    EXPECT_FALSE(panel.IsAnimating());
    EXPECT_EQ(panel.ActualScrollOffset().y, -950);
    EXPECT_THROW(panel.SetScrollToItem(20), std::exception);
    panel.SetScrollAnimated({0, 0}, 10);
    panel.Owner().SetActive(false);
    EXPECT_FALSE(panel.IsAnimating());

    Fill(panel, 0, {1, 1});
    EXPECT_EQ(panel.TotalContentSize(), vec2(0));
}

TEST_F(ListTest, ACellMovesUpAndTheOthersMakeRoom) {
    auto& panel = AddPanel<UIListPanel>({200, 400});
    Fill(panel, 6, {200, 50});
    const std::vector<float> before = Heights(panel);
    const auto fiber = Fiber::Run(panel.AnimateCellToPosition(5, 2));
    Frames(300);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_EQ(panel.ScrollRoot().Children().back()->Name(), "5");
    const std::vector<float> after = Heights(panel);
    const std::vector<float> expected{before[0], before[1], before[3], before[4], before[5], before[2]};
    for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(after[i], expected[i], 0.01f) << i;

    const auto cut = Fiber::Run(panel.AnimateCellToPosition(0, 3));
    Frames(40);
    EXPECT_EQ(panel.ScrollRoot().Children().size(), 5u);
    cut->Terminate();
    EXPECT_EQ(panel.ScrollRoot().Children().size(), 6u);
    EXPECT_EQ(panel.ScrollRoot().Children().back()->LocalScale(), vec3(1));
}

TEST_F(ListTest, StacksUnevenCellsAndArrangesGrids) {
    const auto stack = [](UIListPanelBase& column) {
        column.paddingAmount = 10;
        column.BeginAdding();
        column.AddToContent(MakeCell({50, 40}));
        column.AddToContent(MakeCell({50, 60}));
        column.EndAdding();
        EXPECT_EQ(Heights(column), (std::vector<float>{90, 30}));
        EXPECT_EQ(column.TotalContentSize(), vec2(200, 110));
    };
    stack(AddPanel<UIVerticalListVariableHeightItems>({200, 100}));
    stack(AddPanel<UIListPanel>({200, 100}));

    auto& grid = AddPanel<UIGridPanel>({210, 100});
    grid.showNumColumns = 2;
    grid.paddingX = grid.paddingY = 10;
    Fill(grid, 0, {});
    for (int i = 0; i < 5; ++i) grid.AddToContent(MakeCell({50, 25}));
    grid.ArrangeItems();
    EXPECT_EQ(Heights(grid), (std::vector<float>{145, 145, 85, 85, 25}));
    EXPECT_EQ(grid.ScrollRoot().Children()[1]->LocalPosition().x, 160);
}

TEST_F(ListTest, TheThumbShowsAndSetsTheScroll) {
    auto& panel = AddPanel<UIListPanel>({200, 100});
    Fill(panel, 20, {200, 50});
    SceneObject& bar = SceneObject::Create("Bar", object);
    bar.SetLocalPosition({200, 0, 0});
    bar.Add<UIElement>().SetSize({20, 200});
    SceneObject& thumb = SceneObject::Create("Thumb", &bar);
    thumb.Add<UIElement>().SetSize({20, 20});
    thumb.Add<BoxCollider>();
    auto& scrollbar = bar.Add<Scrollbar>();
    scrollbar.scrollThumb = &thumb.Add<ScrollThumb>();
    scrollbar.listPanel = &panel;
    bar.SetLayerOfTree(object->Layer());
    thumb.Get<UIElement>()->SizeChanged();
    Frames(2);
    EXPECT_NEAR(thumb.LocalPosition().y, 90, 0.01f);
    scrollbar.fitsContent = true;
    Frames(1);
    EXPECT_NEAR(thumb.LocalPosition().y, 100, 0.01f);
    Press({200, 95});
    Move({230, -300});
    Frames(2);
    EXPECT_EQ(thumb.LocalPosition().y, -100);
    EXPECT_EQ(panel.ActualScrollOffset().y, -50);
    UICamera::DisableInput();
    Release();
    UICamera::EnableInput();
    Frames(1);
    EXPECT_FALSE(scrollbar.IsThumbPressed());
}

TEST_F(ListTest, APickerComesToRestOnASlot) {
    auto& picker = AddPanel<UIPickerPanel>({300, 100});
    picker.scrollAxis = ScrollAxis::Horizontal;
    picker.startFromTop = false;
    picker.snapSize = 100;
    Fill(picker, 5, {100, 100});
    picker.SetSnapIndex(7, false);
    EXPECT_EQ(picker.SnapIndex(), 4);
    Frames(60);
    EXPECT_EQ(picker.ActualScrollOffset().x, -450);
    std::vector<int> indices;
    const auto listening = picker.indexChanged.Subscribe([&](int index) { indices.push_back(index); });
    Press({0, 0});
    for (int i = 1; i <= 5; ++i) Move({18 * i, 0});
    Release();
    Frames(200);
    ASSERT_FALSE(indices.empty());
    EXPECT_EQ(picker.SnapIndex(), indices.back());
    EXPECT_EQ(picker.ActualScrollOffset().x, -100 * (static_cast<float>(indices.back()) + 0.5f));
}

TEST_F(ListTest, AVirtualListFillsTheRowsInSight) {
    struct Provider final : IVirtualListDataProvider {
        void FillCellWithData(int index, SceneObject& cell) override { cell.SetName(std::to_string(index)); }
    };
    auto& panel = AddPanel<UIVirtualListPanel>({200, 400});
    const auto prefab = SceneObject::MakeTemplate("Cell");
    prefab->Add<UIElement>().SetSize({100, 50});
    panel.InitializeList(*prefab, 1000, std::make_shared<Provider>());
    const auto seenAt = [&](float y) -> std::string {
        for (const auto& cell : panel.ScrollRoot().Children()) {
            if (cell->IsActive() && std::abs(cell->Position().y - y) < 1) return cell->Name();
        }
        return "nothing";
    };
    Frames(1);
    EXPECT_EQ(seenAt(175), "0");
    EXPECT_EQ(seenAt(-175), "7");
    panel.SetScroll({0, -25000});
    Frames(1);
    EXPECT_EQ(seenAt(-25), "500");
    EXPECT_EQ(seenAt(175), "496");
    EXPECT_EQ(panel.ScrollRoot().Children().size(), 30u);
}

TEST(Overlap2DCheckerTest, FollowsARectangle) {
    const std::vector<int> elements{0, 1, 2, 3};  // each 10 wide, 20 apart
    Overlap2DChecker<int> checker(elements, [](const int& i) { return Rect{static_cast<float>(20 * i), 0, 10, 10}; });
    std::map<int, bool> state;
    const auto note = [&](int element, bool isInside) { state[element] = isInside; };
    checker.Check({-5, -5, 40, 20}, note);
    EXPECT_EQ(state, (std::map<int, bool>{{0, true}, {1, true}, {2, false}, {3, false}}));
    checker.Check({10.5f, -5, 40, 20}, note);
    EXPECT_EQ(state, (std::map<int, bool>{{0, false}, {1, true}, {2, true}, {3, false}}));
    state.clear();
    checker.StartJump();
    checker.Check({-500, -5, 40, 20}, note);
    checker.Check({31, -5, 100, 20}, note);
    EXPECT_TRUE(state.empty());
    checker.EndJump(note);
    EXPECT_EQ(state, (std::map<int, bool>{{1, false}, {3, true}}));
}
