#include <gtest/gtest.h>

#include "engine/scene/Scene.h"
#include "ui/UILayouts.h"

namespace {

struct LayoutTest : testing::Test {
    UIElement& Make(vec2 size, SceneObject* parent = nullptr, vec2 position = vec2(0)) {
        SceneObject& object = SceneObject::Create(fmt::format("element{:02}", ++count), parent);
        object.SetLocalPosition(vec3(position, 5));
        auto& element = object.Add<UIElement>();
        element.SetNewSize(size, false);
        return element;
    }
    // Lays out children of these sizes, and returns their places.
    template <class Layout>
    std::vector<vec2> Lay(vec2 size, std::vector<vec2> children, auto prepare) {
        UIElement& element = Make(size);
        prepare(element.Owner().Add<Layout>());
        for (const vec2 child : children) Make(child, &element.Owner());
        scene.Frame();
        std::vector<vec2> places;
        for (const auto& child : element.Owner().Children()) places.push_back(vec2(child->LocalPosition()));
        return places;
    }

    Scene scene;
    int count = 0;
};

using Places = std::vector<vec2>;

}  // namespace

TEST_F(LayoutTest, ElementsFollowTheirParentByTheirAnchors) {
    using enum UIAutoSizing;
    struct Case {
        UIAutoSizing flags;
        float x, width;
    };
    // The parent grows from 100 to 200; the child was 20 wide at -30.
    const Case cases[] = {{None, -30, 20},
                          {LeftAnchor, -80, 20},
                          {RightAnchor, 20, 20},
                          {LeftAnchor | RightAnchor, -30, 120},
                          {FlexibleWidth, -60, 40},
                          {FlexibleWidth | LeftAnchor, -65, 50},
                          {FlexibleWidth | RightAnchor, -25, 110}};
    for (const Case& expected : cases) {
        SCOPED_TRACE(static_cast<int>(expected.flags));
        UIElement& parent = Make({100, 40});
        UIElement& child = Make({20, 10}, &parent.Owner(), {-30, 0});
        child.autoSizing = expected.flags;
        scene.Frame();
        parent.SetSize({200, 40});
        EXPECT_EQ(child.LocalPosition().x, -30);  // the layout hasn't run yet
        scene.Frame();
        EXPECT_FLOAT_EQ(child.LocalPosition().x, expected.x);
        EXPECT_FLOAT_EQ(child.Size().x, expected.width);
        EXPECT_FLOAT_EQ(child.Size().y, 10);
        EXPECT_EQ(child.Owner().LocalPosition().z, 5);
    }
}

TEST_F(LayoutTest, OneLayoutReachesEverythingBelow) {
    UIElement& top = Make({100, 100});
    UIElement& middle = Make({100, 100}, &top.Owner());
    UIElement& low = Make({50, 100}, &middle.Owner(), {-25, 0});
    middle.autoSizing = UIAutoSizing::AllCorners;
    low.autoSizing = UIAutoSizing::LeftAnchor | UIAutoSizing::TopAnchor;
    scene.Frame();
    int notices = 0;
    const auto counting = low.sizeHasChanged.Subscribe([&] { ++notices; });
    low.SetSize({20, 100});  // this element is marked too, and waits for its parents
    top.SetSize({200, 200});
    scene.Frame();
    EXPECT_EQ(middle.Size(), vec2(200, 200));
    EXPECT_EQ(low.LocalPosition(), vec2(-75, 50));
    EXPECT_EQ(notices, 1);
    top.SetSizeAndDoLayout({100, 100});
    EXPECT_EQ(low.LocalPosition(), vec2(-25, 0));
    EXPECT_EQ(notices, 2);  // the listener is told although the size is the same
    low.SetSize(low.Size());
    EXPECT_EQ(notices, 2);

    UIElement& flat = Make({100, 0});
    UIElement& child = Make({10, 10}, &flat.Owner());
    child.autoSizing = UIAutoSizing::FlexibleHeight;
    scene.Frame();
    flat.SetSize({100, 100});
    scene.Frame();
    EXPECT_TRUE(std::isfinite(child.Size().y));
}

TEST_F(LayoutTest, ElementsTurnAndGrowAroundTheirPivot) {
    UIElement& element = Make({100, 50});
    element.RotateAroundPivot(90, {0, 0});
    EXPECT_NEAR(element.LocalPosition().x, -75, 1e-3f);
    EXPECT_NEAR(element.LocalPosition().y, 25, 1e-3f);
    EXPECT_EQ(element.pivot, vec2(0.5f));
    element.RotateAroundPivot(0, {0, 0});
    element.ScaleAroundPivot({200, 50}, {0, 0});
    EXPECT_NEAR(element.LocalPosition().x, 50, 1e-3f);
}

TEST_F(LayoutTest, SmallButtonsAreTouchedBesideThem) {
    UIElement& button = Make({40, 30});
    button.touchMargin = {20, 10};
    button.touchOffset = {0, -8};
    const auto& collider = button.Owner().Add<BoxCollider>();
    button.SetSize({50, 30});
    scene.Frame();
    EXPECT_EQ(collider.size, vec3(70, 40, 1));
    EXPECT_EQ(collider.center, vec3(0, -8, 0));
}

TEST_F(LayoutTest, RowsFlow) {
    const std::vector<vec2> five(5, vec2(80, 40));
    EXPECT_EQ(Lay<UIFlowLayout>({300, 300}, five, [](auto& layout) { layout.padding = {10, 5}; }),
              (Places{{-100, 130}, {-10, 130}, {80, 130}, {-100, 85}, {-10, 85}}));
    EXPECT_EQ(Lay<UIFlowLayout>({100, 100}, {{160, 20}, {40, 20}}, [](auto&) {}), (Places{{30, 40}, {-30, 20}}));

    using Advanced = UIAdvancedFlowLayout;
    EXPECT_EQ(Lay<Advanced>({200, 100}, {{80, 20}, {80, 40}, {80, 20}},
                            [](auto& layout) {
                                layout.horizontalAlignment = Advanced::HorizontalFlowAlignment::Right;
                                layout.verticalAlignment = Advanced::VerticalFlowAlignment::Bottom;
                                layout.horizontalSpacing = 10;
                                layout.verticalSpacing = 5;
                            }),
              (Places{{60, -40}, {-30, -30}, {60, 5}}));
    EXPECT_EQ(Lay<Advanced>({200, 100}, {{80, 20}, {80, 20}, {80, 20}},
                            [](auto& layout) {
                                layout.horizontalAlignment = Advanced::HorizontalFlowAlignment::Center;
                                layout.verticalAlignment = Advanced::VerticalFlowAlignment::Center;
                            }),
              (Places{{-40, 10}, {40, 10}, {0, -10}}));
}

TEST_F(LayoutTest, CellsStacksAndWrappers) {
    const std::vector<vec2> seven(7, vec2(1));
    const auto grid = Lay<UIGridLayout>({300, 300}, seven, [](auto& layout) { layout.centerAlign = true; });
    EXPECT_EQ(grid[0], vec2(-100, 100));
    EXPECT_EQ(grid[6], vec2(0, -100));
    EXPECT_EQ(Lay<UIGridLayout>({300, 300}, seven, [](auto& layout) { layout.rightAlign = true; })[0], vec2(100, -100));
    EXPECT_EQ(Lay<UIGridLayout>({300, 300}, {3, vec2(1)}, [](auto& layout) { layout.centerCells = true; })[2],
              vec2(100, 0));

    EXPECT_EQ(Lay<UIVerticalLayout>({50, 100}, {{10, 20}, {10, 20}},
                                    [](auto& layout) {
                                        layout.alignment = UIVerticalLayout::VAlignment::Center;
                                        layout.spacing = 10;
                                    }),
              (Places{{0, 15}, {0, -15}}));

    UIElement& wrapper = Make({1, 1});
    wrapper.Owner().Add<UIContentFitter>();
    UIElement& left = Make({20, 20}, &wrapper.Owner(), {-40, 0});
    Make({20, 40}, &wrapper.Owner(), {60, 10});
    scene.Frame();
    EXPECT_EQ(wrapper.Size(), vec2(120, 40));
    EXPECT_EQ(vec2(left.Owner().Position()), vec2(-40, 0));
}
