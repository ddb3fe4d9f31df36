#pragma once

#include <memory>

#include "engine/render/Camera.h"
#include "runtime/Fiber.h"
#include "ui/ColorQuad.h"
#include "ui/UICamera.h"
#include "ui/UIView.h"

class UIViewManager;

// One place of the view stack: a view, the camera that draws it, the camera that takes its input, and the darkening of
// what lies below.
class UIViewLayer : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    enum class AnimationState { None, AnimatingIn, AnimatingOut };

    void Initialize(UIViewManager& manager, UIView& view, int layer);
    void ChangeLayer(int layer);

    // The camera that sees an object. This is the camera of the view layer above it, or, outside of views, the first
    // one that sees its layer.
    static Camera* CameraOf(const SceneObject& object);

    UIView* View() const { return view.Get(); }
    int CameraLayer() const { return cameraLayer; }
    Camera& ViewCamera() const { return *camera; }
    UICamera& InputCamera() const { return *inputCamera; }
    AnimationState State() const { return animationState; }

    void ShowView();
    void CloseInstantly();
    // Closes a view that has asked for it while it was being loaded, when no layer was listening yet.
    void CloseIfAskedBefore();
    // For views that appear behind a fade, without an animation of their own.
    void DoPreFade();
    void DoPostFade();

    void PrepareOverlay(UIView& overlay, UIView& source);
    void ToggleBackFill(bool isOn);
    Routine FadeBackfill(float alphaTarget);

protected:
    void Destroyed() override;

private:
    void Prepare(UIView& view);
    void AdjustViewAndCamSize();
    void HandleScreenChanged();
    void HandleCloseView();
    Routine AnimateIn();
    Routine AnimateClose();
    Routine RunBesideLayerAnimation(bool isIn);
    void Tell(const char* message);
    void TellWillAppear();
    void TellWillDisappear();
    void FinishClose();
    void HandleViewDestroyed();

    Handle<UIViewManager> manager;
    Handle<UIView> view;
    Handle<Camera> camera;
    Handle<UICamera> inputCamera;
    Handle<ColorQuad> backfill;
    int cameraLayer = 0;
    AnimationState animationState = AnimationState::None;
    // The view's handlers may close everything again while they are told of its end.
    bool isTellingOfTheEnd = false, hasNoTimeToAnimate = false, isViewDestroyed = false;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    Subscription closed, destroyed, screenChanged, orientationChanged;
};
