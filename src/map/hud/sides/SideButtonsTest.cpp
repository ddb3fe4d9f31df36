#include <gtest/gtest.h>

#include "base/Log.h"
#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "map/EventMapButton.h"
#include "map/SideMapButtonsSystemBuilder.h"
#include "map/hud/sides/SideButtonsArea.h"
#include "platform/MapNews.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIButton.h"

namespace {

using Side = SideMapButton::AreaSide;

struct SideButtonsTest : testing::Test {
    // Adds a button that wants to be shown while `wanted` says so.
    SceneObject& Add(const char* name, Side side, vec2 size) {
        SceneObject& button = SceneObject::Create(name);
        area.InitButton(button, side, size, [&wanted = wanted[name]](const std::any&) { return wanted; });
        return button;
    }
    void Seconds(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 32); ++i) scene.Frame(1.0f / 32);
    }

    Scene scene;
    std::map<std::string, bool> wanted{{"A", true}, {"B", true}, {"C", false}, {"D", true}, {"E", true}};
    SideButtonsArea& area = []() -> SideButtonsArea& {
        SceneObject& object = SceneObject::Create("area");
        object.Add<UIElement>().SetSizeAndDoLayout({600, 1000});
        return object.Add<SideButtonsArea>();
    }();
};

}  // namespace

TEST_F(SideButtonsTest, StandInColumnsThatCloseUpWhenOneHasLeft) {
    const SceneObject &a = Add("A", Side::Left, {90, 100}), &b = Add("B", Side::Left, {90, 80}),
                      &c = Add("C", Side::Right, {120, 70}), &d = Add("D", Side::Left, {90, 60});
    EXPECT_EQ(a.LocalPosition(), vec3(-300, 450, 0));
    EXPECT_EQ(b.LocalPosition(), vec3(-300, 360, 0));
    EXPECT_EQ(d.LocalPosition(), vec3(-300, 290, 0));
    EXPECT_FALSE(c.IsActiveSelf());

    area.Init();
    wanted["C"] = true;
    wanted["A"] = false;
    Seconds(1.1f);
    EXPECT_GT(c.LocalPosition().x, 300);  // comes in from the edge
    EXPECT_EQ(b.LocalPosition(), vec3(-300, 360, 0));
    Seconds(0.5f);
    EXPECT_EQ(c.LocalPosition(), vec3(300, 465, 0));
    EXPECT_FALSE(a.IsActiveSelf());
    EXPECT_EQ(b.LocalPosition(), vec3(-300, 460, 0));
    EXPECT_EQ(d.LocalPosition(), vec3(-300, 390, 0));
}

TEST_F(SideButtonsTest, WhoFindsNoRoomStandsOnTheOtherSide) {
    const SceneObject &a = Add("A", Side::Right, {90, 600}), &b = Add("B", Side::Right, {90, 400}),
                      &d = Add("D", Side::Right, {90, 100}), &e = Add("E", Side::Right, {90, 850});
    EXPECT_EQ(a.LocalPosition(), vec3(300, 200, 0));
    EXPECT_EQ(b.LocalPosition(), vec3(300, -300, 0));
    EXPECT_EQ(d.LocalPosition(), vec3(-284, 450, 0));
    EXPECT_EQ(e.LocalPosition(), vec3(-284, -25, 0));
}

TEST_F(SideButtonsTest, AreSmallerWhereTheyFindNoRoomTogether) {
    const SceneObject &a = Add("A", Side::Left, {90, 600}), &b = Add("B", Side::Left, {90, 600});
    EXPECT_EQ(a.LocalScale(), vec3(1));
    EXPECT_EQ(b.LocalPosition(), vec3(284, 200, 0));
    const SceneObject& d = Add("D", Side::Left, {90, 600});
    EXPECT_NEAR(d.LocalScale().x, 0.8f, 0.001f);
    EXPECT_NEAR(b.LocalPosition().y, -220, 0.1f) << "below the first one";
    EXPECT_NEAR(d.LocalPosition().y, 260, 0.1f) << "at the other side";
}

TEST_F(SideButtonsTest, ANewOneTakesThePlaceThatBecameFreeLast) {
    SceneObject &a = Add("A", Side::Left, {90, 100}), &b = Add("B", Side::Left, {90, 80});
    const SceneObject& d = Add("D", Side::Left, {90, 60});
    bool isGone = false;
    area.Destroy(b, true, [&] { isGone = true; });
    EXPECT_FALSE(isGone);
    Seconds(0.5f);
    EXPECT_TRUE(isGone);
    EXPECT_EQ(d.LocalPosition(), vec3(-300, 370, 0));
    area.Destroy(a, false);
    EXPECT_EQ(d.LocalPosition(), vec3(-300, 470, 0));
    EXPECT_EQ(Add("E", Side::Left, {90, 40}).LocalPosition(), vec3(-300, 480, 0));
    EXPECT_EQ(d.LocalPosition(), vec3(-300, 430, 0));
}

TEST_F(SideButtonsTest, OneThatIsTakenAwayOnItsWayOutLeavesNoGap) {
    SceneObject& a = Add("A", Side::Left, {90, 100});
    const SceneObject& b = Add("B", Side::Left, {90, 80});
    area.Init();
    wanted["A"] = false;
    Seconds(1.1f);
    ASSERT_TRUE(a.IsActiveSelf());
    a.Destroy();
    Seconds(1.1f);
    EXPECT_EQ(b.LocalPosition(), vec3(-300, 460, 0));
}

TEST_F(SideButtonsTest, OneThatFailsHoldsUpNobody) {
    const Log::Capture complaints;
    SceneObject& broken = SceneObject::Create("broken");
    area.InitButton(broken, Side::Left, {90, 100}, [](const std::any&) -> bool { throw std::runtime_error("!"); });
    EXPECT_FALSE(broken.IsActiveSelf());
    const SceneObject& a = Add("A", Side::Left, {90, 100});
    EXPECT_EQ(a.LocalPosition(), vec3(-300, 450, 0));
    area.Init();
    wanted["A"] = false;
    Seconds(1.6f);
    EXPECT_FALSE(a.IsActiveSelf());
}

TEST_F(SideButtonsTest, FeaturesBringTheirsToEachNewArea) {
    struct Feature final : ISideMapButtonControllerProvider, ISideMapButtonController {
        bool VisibilityChecker(const std::any&) override { return true; }
        SideMapButton& GetSideMapButtonInstance() override { return *button; }
        std::vector<std::shared_ptr<ISideMapButtonController>> CreateButtonControllers() override {
            SceneObject& object = SceneObject::Create("Feature");
            object.Add<UIElement>().SetSizeAndDoLayout({80, 100});
            object.Add<UIButton>();
            button = &object.Add<SideMapButton>();
            return {std::shared_ptr<ISideMapButtonController>(std::shared_ptr<void>(), this)};
        }
        Handle<SideMapButton> button;
    };
    const auto system = SideMapButtonsSystemBuilder().Build();
    const auto feature = std::make_shared<Feature>();
    system.Registry->Register(feature);
    Seconds(0.1f);  // the area starts
    ASSERT_TRUE(feature->button);
    EXPECT_EQ(feature->button->Owner().LocalPosition(), vec3(-300, 450, 0));
    int clicks = 0;
    const Subscription clicked = feature->button->Clicked.Subscribe([&] { ++clicks; });
    Seconds(0.1f);
    feature->button->Owner().Need<UIButton>().FireEvent();
    EXPECT_EQ(clicks, 1);
}

// The outer corner may lie beyond the edge of the window. Where there is no room a button stands on the other side.
TEST_F(SideButtonsTest, WearTheirDotTowardsTheMap) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    ManagerRepository managers;
    const auto news = managers.Register(std::make_shared<MapNews>(nullptr));
    for (const char* name : {"A", "B", "D"}) {
        SceneObject& button = Add(name, Side::Right, {90, 500});
        button.Add<UIElement>().SetSizeAndDoLayout({90, 90});
        button.Add<UIButton>();
        button.Add<SideMapButton>();
        news->Add(name);
    }
    Seconds(0.1f);
    for (const char* name : {"A", "B", "D"}) {
        SceneObject* const button = scene.Find(name) ? scene.Find(name) : area.Owner().Find(name);
        ASSERT_TRUE(button && button->Find("NewsDot")) << name;
        EXPECT_LT(button->LocalPosition().x * button->Find("NewsDot")->LocalPosition().x, 0) << name;
    }
}

TEST_F(SideButtonsTest, ThatOfAnEventLeadsNowhereOnceItIsOver) {
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    std::optional<std::string> timeLeft = "00:01";
    int visits = 0;
    const auto button = MakeEventMapButton({.path = "LevelDash/LevelDashMapButton",
                                            .timeLeft = [&] { return timeLeft; },
                                            .open = [&]() -> Routine {
                                                ++visits;
                                                return {};
                                            }})
                            ->CreateButtonControllers()
                            .at(0);
    Seconds(0.1f);
    const auto tap = [&] { button->GetSideMapButtonInstance().Owner().GetInTree<UIButton>()->FireEvent(); };
    tap();
    EXPECT_EQ(visits, 1);
    timeLeft.reset();
    tap();
    EXPECT_EQ(visits, 1) << "it is looked at once a second only";
}
