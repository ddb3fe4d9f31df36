#include "ui/MaskOverlay.h"

#include <algorithm>
#include <array>

#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "runtime/FiberAnimation.h"
#include "ui/SafeArea.h"
#include "ui/UIElement.h"
#include "ui/UIViewManager.h"
#include "ui/UIWidget.h"

namespace {

constexpr int bufferSide = 256;
constexpr float barelyVisible = 0.001f;

// A white spot: opaque up to 18 pixels from its centre, then softly less, and nothing at the edges.
std::shared_ptr<Texture> MakeSoftBlob() {
    constexpr int side = 64, solid = 18;
    constexpr std::array<float, 15> edge{255, 253, 248, 237, 219, 191, 155, 113, 76, 45, 23, 10, 3, 1, 0};
    std::vector<std::uint8_t> pixels(4 * side * side, 255);
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            const float distance = glm::length(vec2(x, y) + 0.5f - side / 2.0f) - solid;
            const auto step = static_cast<std::size_t>(std::clamp(distance, 0.0f, static_cast<float>(edge.size() - 2)));
            const float share = std::clamp(distance - static_cast<float>(step), 0.0f, 1.0f);
            pixels[static_cast<std::size_t>(4 * (y * side + x) + 3)] =
                static_cast<std::uint8_t>(glm::mix(edge[step], edge[step + 1], share));
        }
    }
    auto texture = std::make_shared<Texture>();
    texture->SetPixels(side, side, std::move(pixels));
    return texture;
}

Mesh MakeQuad() {
    Mesh mesh;
    mesh.vertices = {{0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}, {-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}};
    mesh.uvs = {{1, 1}, {1, 0}, {0, 0}, {0, 1}};
    mesh.submeshes = {{0, 1, 2, 2, 3, 0}};
    return mesh;
}

// Makes the same quad with a narrow frame that fades outwards. The middle of the picture is the middle of the spot.
Mesh MakeFramedQuad() {
    Mesh mesh = MakeQuad();
    for (std::size_t i = 0; i < 4; ++i) mesh.vertices.push_back(mesh.vertices[i] * 0.95f);
    mesh.uvs.assign(8, vec2(0.5f));
    mesh.colors.assign(8, Color::white);
    std::fill_n(mesh.colors.begin(), 4, Color::white.WithAlpha(0));
    mesh.submeshes = {{4, 5, 6, 6, 7, 4}};
    for (std::uint32_t i = 0; i < 4; ++i) {
        const std::uint32_t next = (i + 1) % 4;
        for (const std::uint32_t index : {i, next, next + 4, next + 4, i + 4, i}) mesh.submeshes[0].push_back(index);
    }
    return mesh;
}

// Returns the game's part of the window. The holes are measured in that part, but the darkness also covers what lies
// beside the game.
vec2 ShareOfWindow() { return 1.0f / GetWindowInScreens(); }

// Returns the matrix that maps the unit square to a part of the view.
mat4 Spread(vec2 center, vec2 size) { return glm::scale(glm::translate(mat4(1), vec3(center, 1)), vec3(size, 1)); }

// The circle around all vertices, in the world. Without vertices its radius is 0.
struct Circle {
    vec3 center{0};
    float radius = 0;
};
Circle CircleAround(const SceneObject& object, const Mesh& mesh) {
    Circle circle;
    if (mesh.vertices.empty()) return circle;
    for (const vec3& vertex : mesh.vertices) circle.center += object.PointToWorld(vertex);
    circle.center /= static_cast<float>(mesh.vertices.size());
    for (const vec3& vertex : mesh.vertices)
        circle.radius = std::max(circle.radius, glm::distance(circle.center, object.PointToWorld(vertex)));
    return circle;
}

}  // namespace

// ---- Holes

void MaskOverlayCutout::Changed() const {
    if (changed) changed();
}

void MaskOverlayCutout::SetViewportPosition(vec2 position) {
    viewportPosition = position;
    Changed();
}

void MaskOverlayCutout::SetViewportSize(vec2 size) {
    viewportSize = size;
    Changed();
}

void MaskOverlayCutout::SetOval(bool isOval) {
    oval = isOval;
    Changed();
}

void MaskOverlayCutout::SetWorldPosition(vec3 position) {
    worldPosition = position;
    SetViewportPosition(vec2(camera ? camera->WorldToViewport(position) : position));
}

void MaskOverlayCutout::SetWorldSize(vec2 size) {
    worldSize = size;
    SetViewportSize(camera ? vec2(camera->Projection() * camera->View() * vec4(size, 0, 0)) : size);
}

void MaskOverlayCutout::SetFromWorldSpace(Camera* seenBy, vec3 position, vec2 size) {
    camera = seenBy;
    SetWorldPosition(position);
    SetWorldSize(size);
}

void MaskOverlayCutout::Refresh() {
    if (camera) SetFromWorldSpace(camera.Get(), worldPosition, worldSize);
}

void MaskOverlayCutout::SetOvalFromGameObject(const SceneObject& object, vec2 size) {
    oval = true;
    SetFromWorldSpace(Camera::OfLayer(object.Layer()), object.Position(), size);
}

void MaskOverlayCutout::SetRectFromGameObject(const SceneObject& object, vec2 size) {
    oval = false;
    SetFromWorldSpace(Camera::OfLayer(object.Layer()), object.Position(), size);
}

void MaskOverlayCutout::SetOvalFromMesh(const MeshRenderer& renderer) {
    const Circle circle = renderer.mesh ? CircleAround(renderer.Owner(), *renderer.mesh) : Circle();
    if (circle.radius <= 0) return;
    oval = true;
    SetFromWorldSpace(Camera::OfLayer(renderer.Owner().Layer()), circle.center, vec2(2 * circle.radius));
}

Routine MaskOverlayCutout::AnimateHighlightUIElement(std::shared_ptr<MaskOverlayCutout> cutout,
                                                     Handle<UIElement> element, float duration, Curve curve) {
    cutout->SetOvalFromGameObject(element->Owner(), element->Size());
    const vec2 position = cutout->viewportPosition, size = cutout->viewportSize;
    co_yield FiberAnimation::Animate(duration, std::move(curve), [=](float t) {
        t = std::clamp(t, 0.0f, 1.0f);
        cutout->SetViewportPosition(glm::mix(vec2(0.5f), position, t));
        cutout->SetViewportSize(glm::mix(vec2(4), size, t));
    });
}

// ---- On and off

MaskOverlay& MaskOverlay::Instance() {
    static MaskOverlay instance;
    if (!instance.overlayCamera) instance.Initialize();
    return instance;
}

void MaskOverlay::Enable(const std::string& id) {
    enabledIds.insert(id);
    closing.clear();
    overlayCamera->Owner().SetActive(true);
    enabledFiber->Start(Fade(enabledProgress, 1));
    MarkDirty();
}

void MaskOverlay::Disable(const std::string& id) {
    enabledIds.erase(id);
    if (!Enabled()) enabledFiber->Start(Fade(enabledProgress, 0));
    MarkDirty();
}

Routine MaskOverlay::Fade(float from, float to) {
    co_yield FiberAnimation::Animate(0.5f, Curve::EaseInOut(0, 0, 1, 1), [=, this](float t) {
        enabledProgress = glm::mix(from, to, t);
        ApplyAlpha();
    });
    if (enabledProgress <= barelyVisible) overlayCamera->Owner().SetActive(false);
}

void MaskOverlay::Clear() {
    for (const Cutout& cutout : cutouts) cutout->changed = nullptr;
    if (HasAnyCutouts()) closing = std::exchange(cutouts, {});
    enabledIds.clear();
    MarkDirty();
    enabledFiber->Start(Fade(enabledProgress, 0));
}

void MaskOverlay::SetAlpha(float newAlpha) {
    alpha = newAlpha;
    ApplyAlpha();
}

Routine MaskOverlay::AnimateAlpha(float from, float to, float duration, Curve curve) {
    return FiberAnimation::Animate(duration, std::move(curve),
                                   [this, from, to](float t) { SetAlpha(from + (to - from) * t); });
}

void MaskOverlay::SetDepth(float depth) {
    if (overlayCamera) overlayCamera->depth = depth;
}

void MaskOverlay::SetDepthAboveView(const UIView& view) {
    if (const UIViewLayer* layer = UIViewManager::Instance().GetViewLayerWithView(view))
        SetDepth(layer->ViewCamera().depth + 0.05f);
}

void MaskOverlay::Refresh() {
    if (!Enabled()) return;
    wantsRefresh = 2;
    MarkDirty();
}

// ---- Where the holes are

MaskOverlay::Cutout MaskOverlay::AddCutout(const std::string& layer) {
    auto cutout = std::make_shared<MaskOverlayCutout>();
    cutout->changed = [this] { MarkDirty(); };
    cutout->layer = layer;
    cutouts.push_back(cutout);
    MarkDirty();
    return cutout;
}

void MaskOverlay::RemoveCutout(const Cutout& cutout) {
    if (std::erase(cutouts, cutout) == 0) return;
    cutout->changed = nullptr;
    MarkDirty();
}

void MaskOverlay::RemoveAllCutoutsFromLayer(const std::string& layer) {
    for (const Cutout& cutout : std::vector(cutouts)) {
        if (cutout->layer == layer) RemoveCutout(cutout);
    }
}

void MaskOverlay::AddUIElements(const std::string& layer, const std::vector<UIElement*>& elements) {
    for (const UIElement* element : elements)
        AddCutout(layer)->SetRectFromGameObject(element->Owner(), element->Size());
}

void MaskOverlay::AddCapsuleCutout(const std::string& layer, const UIWidget& widget, vec3 end, int segments) {
    const Circle circle = CircleAround(widget.Owner(), widget.GetMesh());
    for (int i = 0; i < segments && circle.radius > 0; ++i) {
        const float share = segments > 1 ? static_cast<float>(i) / static_cast<float>(segments - 1) : 0;
        const Cutout cutout = AddCutout(layer);
        cutout->SetOval(true);
        cutout->SetFromWorldSpace(Camera::OfLayer(widget.Owner().Layer()), glm::mix(circle.center, end, share),
                                  vec2(2 * circle.radius));
    }
}

// ---- The picture

void MaskOverlay::Initialize() {
    const auto makeCamera = [](const char* name, float depth) -> Camera& {
        SceneObject& object = SceneObject::Create(name).SurviveSceneChanges();
        object.SetActive(false);
        auto& camera = object.Add<Camera>();
        camera.cullingMask = 0;
        camera.orthographicSize = 1;
        camera.nearPlane = 0;
        camera.farPlane = 2;
        camera.depth = depth;
        return camera;
    };
    renderBuffer = std::make_shared<Texture>(bufferSide, bufferSide);
    blobMaterial = std::make_shared<Material>("MaskOverlay_OverlayBlob", MakeSoftBlob());
    overlayMaterial = std::make_shared<Material>("MaskOverlay", renderBuffer);

    // This camera renders before all cameras that show its picture.
    Camera& buffer = makeCamera("RenderBufferCamera", -1000);
    buffer.target = renderBuffer;
    buffer.clear = Camera::Clear::Color;
    renderBufferCamera = &buffer;
    blobs = buffer.drawn.Subscribe([this] { RenderBlobs(); });

    Camera& view = makeCamera("OverlayCamera", 100);
    view.clear = Camera::Clear::Nothing;
    overlayCamera = &view;
    overlay = view.drawn.Subscribe([this] { RenderOverlay(); });

    alpha = 0.5f;
    enabledProgress = 0;
    ApplyAlpha();
}

void MaskOverlay::Destroy() {
    enabledFiber->Forget();
    blobs.End();
    overlay.End();
    for (const Handle<Camera>& camera : {renderBufferCamera, overlayCamera}) {
        if (camera) camera->Owner().Destroy();
    }
    renderBufferCamera = overlayCamera = nullptr;
    for (const Cutout& cutout : cutouts) cutout->changed = nullptr;
    cutouts.clear();
    enabledIds.clear();
    alpha = enabledProgress = 0;
    wantsRefresh = 0;
}

void MaskOverlay::MarkDirty() {
    if (renderBufferCamera) renderBufferCamera->Owner().SetActive(true);
}

void MaskOverlay::ApplyAlpha() {
    if (!renderBufferCamera) return;
    const float light = Brightness();
    renderBufferCamera->background = {light, light, light, 1};
    MarkDirty();
    for (const Handle<Camera>& camera : {renderBufferCamera, overlayCamera})
        camera->SetEnabled(1 - light > barelyVisible);
}

void MaskOverlay::RenderBlobs() {
    static const Mesh oval = MakeQuad(), rectangle = MakeFramedQuad();
    if (wantsRefresh > 0) {
        for (const Cutout& cutout : cutouts) cutout->Refresh();
    }
    for (const auto* list : {&closing, &cutouts}) {
        for (const Cutout& cutout : *list) {
            Renderer::Current()->DrawNow(cutout->oval ? oval : rectangle, *blobMaterial,
                                         Spread((2.0f * cutout->viewportPosition - 1.0f) * ShareOfWindow(),
                                                cutout->viewportSize * ShareOfWindow()));
        }
    }
    renderBufferCamera->Owner().SetActive(wantsRefresh > 0);
    wantsRefresh = std::max(wantsRefresh - 1, 0);
}

void MaskOverlay::RenderOverlay() {
    static const Mesh quad = MakeQuad();
    Renderer::Current()->DrawNow(quad, *overlayMaterial,
                                 Spread(vec2(0), vec2(2 * overlayCamera->Aspect(), 2) / ShareOfWindow()));
}
