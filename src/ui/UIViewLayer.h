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

    // The camera that sees an object: that of the view layer above it, or, outside of views, the first for its layer.
    static Camera* CameraOf(const SceneObject& object);

    UIView* View() const { return view.Get(); }
    int CameraLayer() const { return cameraLayer; }
    Camera& ViewCamera() const { return *camera; }
    UICamera& InputCamera() const { return *inputCamera; }
    AnimationState State() const { return animationState; }

    void ShowView();
    void CloseInstantly();
    // A view may close while it is loaded, when no layer hears it yet.
    void CloseIfAskedBefore();
    // Appearing behind a fade, without animation.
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
    // While the view hears of its end, its handlers may close everything again.
    bool isTellingOfTheEnd = false, hasNoTimeToAnimate = false, isViewDestroyed = false;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
    Subscription closed, destroyed, screenChanged, orientationChanged;
};
