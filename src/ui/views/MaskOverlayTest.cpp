#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "engine/render/Renderer.h"
#include "ui/ColorQuad.h"
#include "ui/MaskOverlay.h"

namespace {

struct MaskOverlayTest : testing::Test {
    MaskOverlayTest()
        : application(
              {.title = "test", .width = 100, .height = 100, .isHeadless = true, .dataFolder = testing::TempDir()}) {
        Camera& camera = SceneObject::Create("camera").Add<Camera>();
        camera.clear = Camera::Clear::Color;
        camera.background = {0.8f, 0.8f, 0.8f, 1};
        camera.orthographicSize = 50;
    }

    void Frames(int count) {
        for (int i = 0; i < count; ++i) application.Frame();
    }
    int Grey(int x, int y) {
        const auto picture = Renderer::Current()->ReadWindow();
        return picture->Pixels()[static_cast<std::size_t>(4 * (y * 100 + x))];
    }

    Application application;
};

}  // namespace

TEST_F(MaskOverlayTest, DarkensEverythingButItsHoles) {
    MaskOverlay overlay;
    SceneObject& object = SceneObject::Create("shown");
    object.SetLocalPosition({-25, 25, 0});
    overlay.AddCutout("a")->SetOvalFromGameObject(object, {40, 40});
    const auto rectangle = overlay.AddCutout("b");
    rectangle->SetViewportPosition({0.75f, 0.25f});
    rectangle->SetViewportSize({0.4f, 0.4f});
    overlay.Enable("lesson");
    overlay.Enable();
    Frames(40);
    EXPECT_NEAR(Grey(25, 75), 204, 1);
    EXPECT_NEAR(Grey(75, 25), 204, 1);
    EXPECT_NEAR(Grey(75, 75), 102, 2);
    EXPECT_NEAR(Grey(25, 25), 102, 2);
    // The camera has painted the mask once, and is off again.
    EXPECT_FALSE(application.GetScene().Find("RenderBufferCamera")->IsActive());

    // A hole follows the object that it shows only when the overlay is told to update it.
    object.SetLocalPosition({25, 25, 0});
    overlay.AddCutout("a")->SetOvalFromGameObject(object, {40, 40});
    overlay.RemoveAllCutoutsFromLayer("b");
    overlay.SetAlpha(0.75f);
    Frames(1);
    EXPECT_NEAR(Grey(75, 75), 204, 1);
    EXPECT_NEAR(Grey(75, 25), 51, 2);

    overlay.Disable("lesson");
    Frames(40);
    EXPECT_TRUE(overlay.Enabled());
    EXPECT_NEAR(Grey(25, 25), 51, 2);
    overlay.Disable();
    Frames(40);
    EXPECT_EQ(Grey(25, 25), 204);

    // What was lit doesn't turn dark before all is bright again.
    overlay.Enable();
    Frames(40);
    overlay.Clear();
    Frames(5);
    EXPECT_LT(Grey(25, 25), 100);
    EXPECT_NEAR(Grey(75, 75), 204, 1);
}

TEST_F(MaskOverlayTest, TheSharedOneComesBackAfterItsEnd) {
    MaskOverlay::Instance().Enable();
    Frames(40);
    EXPECT_NEAR(Grey(25, 25), 102, 2);
    MaskOverlay::Instance().Destroy();
    Frames(1);
    EXPECT_EQ(Grey(25, 25), 204);
    MaskOverlay::Instance().Enable();
    Frames(40);
    EXPECT_NEAR(Grey(25, 25), 102, 2);
    MaskOverlay::Instance().Destroy();
}
