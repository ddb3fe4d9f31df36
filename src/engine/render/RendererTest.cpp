#include "engine/render/Renderer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/Log.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/assets/Resources.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Overlay.h"

namespace {

// A window of 8 x 8 pixels in which one world unit is one pixel, the origin in the middle.
struct RendererTest : testing::Test {
    Application application{{.title = "test",
                             .width = 8,
                             .height = 8,
                             .isHeadless = true,
                             .paintsEachFrame = true,
                             .dataFolder = testing::TempDir()}};
    Camera& camera = AddCamera();
    std::shared_ptr<Material> material = std::make_shared<Material>();

    static Camera& AddCamera() {
        auto& camera = SceneObject::Create("Camera").Add<Camera>();
        camera.orthographicSize = 4;
        camera.clear = Camera::Clear::Color;
        return camera;
    }

    static std::shared_ptr<Mesh> Square(std::optional<Color> color, float size = 8) {
        auto mesh = std::make_shared<Mesh>();
        const float half = size / 2;
        mesh->vertices = {{-half, -half, 0}, {-half, half, 0}, {half, half, 0}, {half, -half, 0}};
        mesh->uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        if (color) mesh->colors.assign(4, *color);
        mesh->submeshes = {{0, 1, 2, 2, 3, 0}};
        return mesh;
    }

    SceneObject& Add(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> with, vec3 position = vec3(0)) {
        SceneObject& object = SceneObject::Create("Square");
        object.SetLocalPosition(position);
        auto& renderer = object.Add<MeshRenderer>();
        renderer.mesh = std::move(mesh);
        renderer.materials = {std::move(with)};
        return object;
    }
    SceneObject& Add(Color color, vec3 position = vec3(0)) { return Add(Square(color), material, position); }

    static std::string At(const Texture& picture, int x, int y) {
        const std::uint8_t* pixel = &picture.Pixels()[static_cast<std::size_t>(4 * (y * picture.Width() + x))];
        return fmt::format("{:02X}{:02X}{:02X}", pixel[0], pixel[1], pixel[2]);
    }
    std::string Draw(int x = 4, int y = 4) {
        application.Frame();
        return At(*Renderer::Current()->ReadWindow(), x, y);
    }

    static std::shared_ptr<Texture> Dot(std::vector<std::uint8_t> pixel) {
        auto texture = std::make_shared<Texture>();
        texture->SetPixels(1, 1, std::move(pixel));
        return texture;
    }
};

constexpr Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

}  // namespace

TEST_F(RendererTest, PaintsByQueueThenFromFarToNearThenAsInTheHierarchy) {
    SceneObject& first = Add(red);
    SceneObject& second = Add(green);
    EXPECT_EQ(Draw(), "00FF00");
    second.SetChildIndex(0);
    EXPECT_EQ(Draw(), second.ChildIndex() < first.ChildIndex() ? "FF0000" : "00FF00");
    first.SetLocalPosition({0, 0, 5});
    EXPECT_EQ(Draw(), "00FF00");

    const auto early = material->Copy();
    early->queue = 0;
    Add(Square(blue), early, {0, 0, -50});
    EXPECT_EQ(Draw(), "00FF00");

    second.SetActive(false);
    EXPECT_EQ(Draw(), "FF0000");
    first.Destroy();
    application.Frame();
    EXPECT_EQ(Draw(), "0000FF");
}

TEST_F(RendererTest, TellsWhatIsDrawnAtAPoint) {
    Add(red, {0, 0, 5}).SetName("behind");
    Add(Square(green, 4), material).SetName("small");
    Add(Color{0, 0, 0, 0}).SetName("unseen");
    Add(Square(blue, 0), material).SetName("without area");  // as the middle of a small frame
    const auto at = [](vec2 pixels) {
        std::string names;
        for (const SceneObject* object : Renderer::Current()->WhatIsAt(pixels)) names += object->Name() + " ";
        return names;
    };
    application.Frame();
    EXPECT_EQ(at({4, 4}), "behind small ");
    EXPECT_EQ(at({1, 1}), "behind ");
    EXPECT_EQ(at({-1, 4}), "");
}

TEST_F(RendererTest, ShowsATextureThatWasLoadedAheadOnceAllOfItIsThere) {
    const std::filesystem::path folder = testing::TempDir();
    constexpr int side = 1024;  // more than goes to the graphics card within one frame
    Texture stored;
    std::vector<std::uint8_t> pixels(4 * side * side, 255);
    for (std::size_t i = 0; i < pixels.size(); i += 4) pixels[i] = 0;
    stored.SetPixels(side, side, pixels);
    ASSERT_TRUE(stored.Save(folder / "Large.png"));
    std::ofstream(folder / "Broken.png", std::ios::binary) << "nothing";
    Resources::SetFolders({folder});

    const auto texture = Resources::LoadAhead<Texture>("Large");
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), side);
    EXPECT_EQ(Resources::Load<Texture>("Large"), texture);
    Add(red);
    Add(Square({}), std::make_shared<Material>("Unlit/Transparent Colored", texture));
    EXPECT_EQ(Draw(), "FF0000");
    EXPECT_EQ(Draw(), "00FFFF");
    EXPECT_EQ(Draw(), "00FFFF");
    EXPECT_EQ(texture->Pixels(), pixels);  // from the file again

    Resources::Unload(*texture);
    const auto changed = Resources::LoadAhead<Texture>("Large");
    Add(Square({}), std::make_shared<Material>("Unlit/Transparent Colored", changed));
    Draw();
    changed->SetPixels(1, 1, {0, 255, 0, 255});  // while only half of it is there
    EXPECT_EQ(Draw(), "00FF00");

    const Log::Capture log;
    EXPECT_FALSE(Resources::LoadAhead<Texture>("Broken"));
    EXPECT_NE(log.Text(), "");
}

TEST_F(RendererTest, CamerasSeeTheirLayersInTheirPartOfTheWindow) {
    Add(red);
    Add(green).SetLayer(5);
    camera.cullingMask = ~(1ull << 5);
    EXPECT_EQ(Draw(), "FF0000");

    Camera& above = AddCamera();
    above.cullingMask = 1ull << 5;
    above.viewport = {0.5f, 0, 0.5f, 1};
    above.depth = 1;
    EXPECT_EQ(Draw(2), "FF0000");
    EXPECT_EQ(Draw(6), "00FF00");
    above.depth = -1;
    EXPECT_EQ(Draw(6), "FF0000");
    above.viewport.width = 0;
    above.depth = 1;
    EXPECT_EQ(Draw(6), "FF0000");
}

TEST_F(RendererTest, ShowsWhatLiesBesideTheScreenInTheMargins) {
    Screen::SetSize(4, 8, 160, 2);
    camera.background = green;
    Add(Square(blue, 2), material, {-3, 0, 0});
    EXPECT_EQ(Draw(1), "0000FF");
    EXPECT_EQ(Draw(2), "00FF00");
    EXPECT_EQ(Draw(7), "00FF00");
    EXPECT_EQ(camera.WorldToScreen({-2, 0, 0}).x, 0);

    // A camera for a part of the screen keeps to it.
    Camera& part = AddCamera();
    part.viewport = {0.5f, 0, 0.5f, 1};
    part.depth = 1;
    part.background = red;
    EXPECT_EQ(Draw(4), "FF0000");
    EXPECT_EQ(Draw(6), "00FF00");
    Overlay::Box({0, 0, 1, 8}, blue);
    EXPECT_EQ(Draw(2), "0000FF");
    for (const int x : {0, 7}) {
        Overlay::Box({-2, 0, 8, 8}, blue);
        EXPECT_EQ(Draw(x), "0000FF");
    }
}

TEST_F(RendererTest, DrawsIntoTexturesAndReadsThemBack) {
    const auto target = std::make_shared<Texture>(4, 4);
    camera.target = target;
    camera.background = blue;
    Add(Square(red, 4), material, {-2, -2, 0});
    // Listeners of `drawn` may draw more, even exactly on the near plane of the camera.
    camera.drawn.SubscribeForever([&] {
        Renderer::Current()->DrawNow(*Square(green, 4), *material,
                                     glm::translate(mat4(1), vec3(2, 2, camera.nearPlane)));
    });
    EXPECT_EQ(Draw(), "000000");
    const auto picture = Renderer::Current()->ReadTarget(*target);
    EXPECT_EQ(At(*picture, 0, 0), "FF0000");
    EXPECT_EQ(At(*picture, 3, 3), "00FF00");
    EXPECT_EQ(At(*picture, 3, 0), "0000FF");

    // The texture is a picture like any other, the right way up.
    auto& second = AddCamera();
    second.cullingMask = 2;
    Add(Square(std::nullopt), std::make_shared<Material>("Unlit/Transparent Colored", target)).SetLayer(1);
    EXPECT_EQ(Draw(1, 1), "FF0000");
}

TEST_F(RendererTest, EachShaderMixesItsColoursItsWay) {
    camera.background = {0.4f, 0.4f, 0.4f, 1};
    struct {
        const char* shader;
        std::vector<std::uint8_t> texel;
        Color color;
        const char* result;
    } const cases[] = {
        {"Unlit/Transparent Colored", {255, 255, 255, 255}, {1, 0, 0, 0.5f}, "B33333"},
        {"Unlit/Transparent Colored", {128, 255, 255, 255}, {1, 1, 0, 1}, "80FF00"},
        {"Unlit/Font", {0, 0, 0, 255}, green, "00FF00"},
        {"Unlit/Font", {255, 255, 255, 0}, green, "666666"},
        {"Unlit/Additive", {255, 255, 255, 255}, {0.2f, 0, 0, 1}, "996666"},
        {"Unlit/Multiply", {255, 255, 255, 255}, {0.5f, 1, 0, 1}, "336600"},
        {"Unlit/Multiply", {255, 255, 255, 0}, Color::white, "666666"},
        {"Unlit/Screen", {255, 255, 255, 255}, {0.5f, 0, 1, 1}, "B366FF"},
        {"Unlit/Screen", {255, 255, 255, 0}, Color::white, "666666"},
        {"Unlit/Premultiplied Colored", {64, 0, 0, 128}, Color::white, "733333"},
        {"MaskOverlay", {128, 255, 0, 255}, Color::white, "336600"},
        {"MaskOverlay_OverlayBlob", {255, 255, 255, 255}, {1, 1, 1, 0.5f}, "B3B3B3"},
    };
    const auto mesh = Square(Color::white);
    const auto painted = std::make_shared<Material>();
    Add(mesh, painted);
    for (const auto& example : cases) {
        SCOPED_TRACE(fmt::format("{} {}", example.shader, example.result));
        painted->shader = example.shader;
        painted->texture = Dot(example.texel);
        mesh->colors.assign(4, example.color);
        const std::string drawn = Draw();
        for (std::size_t channel = 0; channel < 6; channel += 2) {
            const auto value = [&](const std::string& text) { return std::stoi(text.substr(channel, 2), nullptr, 16); };
            EXPECT_NEAR(value(drawn), value(example.result), 2) << drawn;
        }
    }
}

TEST_F(RendererTest, TintsAndLightsByTheMaterialsValues) {
    const auto tinted = material->Copy();
    tinted->colors["_TintColor"] = blue;
    Add(Square(red), tinted);
    EXPECT_EQ(Draw(), "FF0000");
    tinted->numbers["_TintAmount"] = 1;
    EXPECT_EQ(Draw(), "0000FF");
    tinted->shader = "VertexLit";
    tinted->colors["_Color"] = Color::black;
    tinted->colors["_Emission"] = green;
    EXPECT_EQ(Draw(), "00FF00");
}

TEST_F(RendererTest, DrawsWhatIsIncompleteOrTurnedOver) {
    const auto mesh = Square(std::nullopt);
    mesh->uvs.clear();
    SceneObject& object = Add(mesh, material);
    EXPECT_EQ(Draw(), "FFFFFF");
    object.SetLocalScale(vec3(-1, 1, 1));
    EXPECT_EQ(Draw(), "FFFFFF");
    mesh->submeshes.push_back({0, 1, 99});  // an index that the vertices don't have yet
    EXPECT_EQ(Draw(), "FFFFFF");

    Log::Capture log;
    const auto strange = material->Copy();
    strange->shader = "Unlit/Nothing";
    Add(Square(red), strange);
    EXPECT_EQ(Draw(), "FF0000");
    EXPECT_EQ(Draw(), "FF0000");
    EXPECT_EQ(log.Text(), "warning: there is no shader 'Unlit/Nothing'\n");
}

TEST_F(RendererTest, SendsNeighboursWithOneMaterialTogether) {
    for (int i = 0; i < 3; ++i) Add(red);
    application.Frame();
    EXPECT_EQ(Renderer::Current()->LastFrame().batches, 1);
    Add(Square(red), material->Copy());
    Add(red);
    application.Frame();
    EXPECT_EQ(Renderer::Current()->LastFrame().batches, 3);
    EXPECT_EQ(Renderer::Current()->LastFrame().meshes, 5);
}

TEST_F(RendererTest, FollowsATextureThatChanges) {
    const auto texture = Dot({255, 0, 0, 255});
    const auto textured = std::make_shared<Material>("Unlit/Transparent Colored", texture);
    const auto mesh = Square(std::nullopt);
    Add(mesh, textured);
    EXPECT_EQ(Draw(), "FF0000");
    texture->isSmooth = false;
    texture->SetPixels(2, 1, {255, 0, 0, 255, 0, 0, 255, 255});
    EXPECT_EQ(Draw(1), "FF0000");
    EXPECT_EQ(Draw(6), "0000FF");
    textured->textureOffset.x = 1;  // past the edge the texture shows its last column, or begins again
    EXPECT_EQ(Draw(1), "0000FF");
    texture->wrap = Texture::Wrap::Repeat;
    EXPECT_EQ(Draw(1), "FF0000");
}
