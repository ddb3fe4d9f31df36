#include "game/boot/Splash.h"

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

namespace {

constexpr int layer = 63;

// The picture covers the screen and keeps its proportions.
void AddPicture(SceneObject& parent, const Camera& camera, std::shared_ptr<Texture> picture) {
    const float height = 2 * camera.orthographicSize, width = height * camera.Aspect();
    const vec2 size(static_cast<float>(picture->Width()), static_cast<float>(picture->Height()));
    const vec2 half = size * std::max(width / size.x, height / size.y) / 2.0f;
    auto mesh = std::make_shared<Mesh>();
    mesh->vertices = {{-half.x, -half.y, 0}, {-half.x, half.y, 0}, {half.x, half.y, 0}, {half.x, -half.y, 0}};
    mesh->uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
    mesh->submeshes = {{0, 1, 2, 0, 2, 3}};
    SceneObject& object = SceneObject::Create("Picture", &parent);
    object.SetLayer(layer);
    auto& renderer = object.Add<MeshRenderer>();
    renderer.mesh = std::move(mesh);
    renderer.materials = {std::make_shared<Material>("Unlit/Transparent Colored", std::move(picture))};
}

SceneObject& MakeSplash(Color background) {
    SceneObject& splash = SceneObject::Create("Splash");
    auto& camera = splash.Add<Camera>();
    camera.clear = Camera::Clear::Color;
    camera.background = background;
    camera.cullingMask = std::uint64_t{1} << layer;
    camera.depth = 1000;
    if (const auto picture = Resources::Load<Texture>("Splash")) {
        AddPicture(splash, camera, picture);
        Resources::Unload(*picture);  // it goes with the splash
    } else {
        Log::Error("the splash has no picture");
    }
    return splash;
}

}  // namespace

Routine ShowSplash(Color background, std::function<void()> splashReady) {
    const Handle<SceneObject> splash = &MakeSplash(background);
    for (int frame = 0; frame < 3; ++frame) co_yield NextFrame{};
    splashReady();
    co_yield NextFrame{};
    splash->Destroy();
}
