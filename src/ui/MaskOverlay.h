#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "base/Curve.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "runtime/Fiber.h"

class MeshRenderer;
class SceneObject;
class UIElement;
class UIView;
class UIWidget;

// A hole in the darkness of a mask overlay, placed on the view or over something in the world.
class MaskOverlayCutout {
public:
    // The centre, from (0, 0) lower left to (1, 1), and the size, of which 2 is the whole view.
    vec2 ViewportPosition() const { return viewportPosition; }
    vec2 ViewportSize() const { return viewportSize; }
    void SetViewportPosition(vec2 position);
    void SetViewportSize(vec2 size);
    void SetOval(bool isOval);

    // The place of the hole in the world, which a camera converts to the view. Without a camera these numbers are taken
    // as those of the view.
    vec3 WorldPosition() const { return worldPosition; }
    void SetWorldPosition(vec3 position);
    void SetWorldSize(vec2 size);
    void SetFromWorldSpace(Camera* camera, vec3 position, vec2 size);
    void Refresh();  // call this when the camera has moved

    // Places the hole over an object, as the camera of its layer sees it.
    void SetOvalFromGameObject(const SceneObject& object, vec2 size);
    void SetRectFromGameObject(const SceneObject& object, vec2 size);
    void SetOvalFromMesh(const MeshRenderer& renderer);
    // The hole closes in on the element from beyond the edges of the screen.
    static Routine AnimateHighlightUIElement(std::shared_ptr<MaskOverlayCutout> cutout, Handle<UIElement> element,
                                             float duration, Curve curve);

    Handle<Camera> camera;
    std::string layer;  // those of one layer can be removed together

private:
    friend class MaskOverlay;
    void Changed() const;

    vec2 viewportPosition{0.5f}, viewportSize{0}, worldSize{0};
    vec3 worldPosition{0};
    bool oval = false;
    std::function<void()> changed;
};

// Darkens the whole view but for soft holes over what the player should look at. It takes no input. Several callers can
// want it at the same time, each under a name of its own; it goes with the last of them.
class MaskOverlay {
public:
    using Cutout = std::shared_ptr<MaskOverlayCutout>;

    static MaskOverlay& Instance();

    MaskOverlay() { Initialize(); }
    ~MaskOverlay() { Destroy(); }
    MaskOverlay(const MaskOverlay&) = delete;
    MaskOverlay& operator=(const MaskOverlay&) = delete;

    void Enable(const std::string& id = {});
    void Disable(const std::string& id = {});
    bool Enabled() const { return !enabledIds.empty(); }
    void Clear();  // switches the overlay off for all callers, and closes all holes
    void Destroy();

    Cutout AddCutout(const std::string& layer = {});
    void RemoveCutout(const Cutout& cutout);
    void RemoveAllCutoutsFromLayer(const std::string& layer);
    bool HasAnyCutouts() const { return !cutouts.empty(); }
    void AddUIElements(const std::string& layer, const std::vector<UIElement*>& elements);
    // Adds a row of ovals that leads from a widget to another place.
    void AddCapsuleCutout(const std::string& layer, const UIWidget& widget, vec3 end, int segments);

    float Alpha() const { return alpha; }
    void SetAlpha(float alpha);
    Routine AnimateAlpha(float from, float to, float duration, Curve curve);
    float Depth() const { return overlayCamera ? overlayCamera->depth : 0; }
    void SetDepth(float depth);
    void SetDepthAboveView(const UIView& view);
    // Call this when cameras have moved. The holes follow in the next two frames.
    void Refresh();

    // What the light buffer holds where there is no hole: 1 is as bright as ever.
    float Brightness() const { return 1 - alpha * enabledProgress; }

private:
    void Initialize();
    void MarkDirty();
    Routine Fade(float from, float to);
    void ApplyAlpha();
    void RenderBlobs();
    void RenderOverlay();

    std::vector<Cutout> cutouts;
    std::vector<Cutout> closing;       // stay bright until the darkness has gone
    std::set<std::string> enabledIds;  // the empty one for callers without a name
    float alpha = 0.5f, enabledProgress = 0;
    int wantsRefresh = 0;
    std::shared_ptr<Fiber> enabledFiber = std::make_shared<Fiber>();

    // A small picture of the light is painted only after a change, and laid over the view in each frame.
    std::shared_ptr<Texture> renderBuffer;
    Handle<Camera> renderBufferCamera, overlayCamera;
    std::shared_ptr<Material> blobMaterial, overlayMaterial;
    Subscription blobs, overlay;
};
