#include "presentation/SmallAnimations.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/app/Screen.h"
#include "engine/assets/XmlReader.h"
#include "engine/scene/Scene.h"
#include "presentation/CameraShaker.h"
#include "runtime/Fiber.h"
#include "ui/UICamera.h"
#include "ui/UISprite.h"

namespace {

struct SmallAnimationsTest : testing::Test {
    SceneObject& Make(const std::string& content) {
        Log::Capture log;
        XmlReader reader("Test.xml", "<Object position=\"10 20 30\">" + content + "</Object>");
        const auto tree = reader.ReadTree();
        reader.ReadTreeFields();
        EXPECT_EQ(log.Text(), "");
        return SceneObject::Clone(*tree);
    }
    // Runs frames for this long. Components use the time at which a frame begins.
    void Run(float seconds) {
        for (float time = 0; time < seconds; time += 0.0625f) scene.Frame(0.0625f);
    }
    Scene scene;
};

}  // namespace

TEST_F(SmallAnimationsTest, BounceOutAndBack) {
    SceneObject& ball = Make(R"(<BounceAnimation endless="false" axis="0 4 0" delay="0.0625"/>)");
    Run(0.0625f);
    EXPECT_EQ(ball.LocalPosition(), vec3(10, 20, 30));
    Run(0.5625f);
    EXPECT_NEAR(ball.LocalPosition().y, 24, 1e-4f);
    Run(3);
    EXPECT_EQ(ball.LocalPosition(), vec3(10, 20, 30));
}

TEST_F(SmallAnimationsTest, FloatWhereTheLayoutPutsThem) {
    SceneObject& sky = Make(
        R"(<UIElement mSize="640 960"/><Object name="Isle" position="0 300"><UIElement mSize="10 10" autoSizing="TopAnchor"/><WaterBobbing speed="3" mag="4"/></Object>)");
    Run(1);
    EXPECT_NEAR(sky.Find("Isle")->LocalPosition().y, 300, 4.1f);
    sky.Need<UIElement>().SetSize({640, 1160});  // as in a window of another shape
    Run(1);
    EXPECT_NEAR(sky.Find("Isle")->LocalPosition().y, 400, 4.1f);
}

TEST_F(SmallAnimationsTest, PulseAroundTheirRest) {
    SceneObject& heart = Make(R"(<ScalePulsator speed="1"/>)");
    Run(0.3125f);
    EXPECT_NEAR(heart.LocalScale().x, 1.2f, 1e-4f);
    SceneObject& sprite = Make(R"(<UISprite color="#FF0000"/><ColorPulsator phase="0.25"/>)");
    Run(0.0625f);
    EXPECT_EQ(sprite.Need<UISprite>().GetColor(), (Color{1, 1, 1, 0}));
    sprite.Get<ColorPulsator>()->SetEnabled(false);
    EXPECT_EQ(sprite.Need<UISprite>().GetColor(), (Color{1, 0, 0, 1}));
}

TEST_F(SmallAnimationsTest, TurnSmoothlyOrInSteps) {
    SceneObject& wheel = Make(R"(<RotationAnimation/>)");
    SceneObject& hand = Make(R"(<StepRotator/>)");
    SceneObject& odd = Make(R"(<StepRotator steps="7"/>)");
    Run(0.25f);
    EXPECT_NEAR(wheel.LocalAngle(), 7.5f, 1e-3f);
    EXPECT_NEAR(hand.LocalAngle(), 60, 1e-3f);  // 45 degrees lie between two steps: the even one
    EXPECT_NEAR(odd.LocalAngle(), 51, 1e-3f);
}

TEST_F(SmallAnimationsTest, FollowAWayThroughObjects) {
    SceneObject& boat = Make(
        R"(<MovementAnimation nodes="@A @B" curve="0 0; 1 1" yMovementOffset="5"/><Object name="A"/><Object name="B" position="100 0"/>)");
    Run(0.5625f);
    EXPECT_NEAR(boat.LocalPosition().x, 50, 1e-3f);
    EXPECT_EQ(boat.LocalPosition().y, 5);
    EXPECT_EQ(boat.LocalPosition().z, 30);
}

TEST_F(SmallAnimationsTest, StarsCircleAroundAnElement) {
    SceneObject& head = Make(R"(<DizzyStars speed="0"/><UIElement mSize="200 100"/>)");
    head.Send("Initialize");
    Run(0.0625f);
    ASSERT_EQ(head.Children().size(), 5u);
    EXPECT_NEAR(glm::distance(vec2(head.Find("0")->LocalPosition()), vec2(0, 50)), 0, 0.01f);
    EXPECT_NEAR(glm::distance(vec2(head.Find("1")->LocalPosition()), vec2(95.106f, 15.451f)), 0, 0.01f);
}

TEST_F(SmallAnimationsTest, ShakesTheCamerasAndPutsThemBack) {
    Screen::SetSize(640, 960);
    SceneObject& object = SceneObject::Create("Camera");
    auto& camera = object.Add<Camera>();
    camera.orthographicSize = 480;  // a pixel is a unit
    object.Add<UICamera>();
    object.SetLocalPosition({3, 4, 5});
    const auto middle = [&] { return vec2(camera.ScreenToWorld({320, 480})); };
    const auto shake = Fiber::Run(CameraShaker::ShakeDecreasing(1, 10, 30));
    EXPECT_EQ(middle(), vec2(3 - 10, 4 + 7));  // (-9.88, 6.60) in whole pixels
    Run(0.25f);
    EXPECT_NE(middle(), vec2(3, 4));
    object.SetLocalPosition({3, 9, 5});  // as in a window of another shape
    shake->Terminate();
    EXPECT_EQ(middle(), vec2(3, 9));
}
