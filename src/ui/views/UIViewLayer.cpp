#include "ui/UIViewLayer.h"

#include <algorithm>

#include "engine/app/Screen.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/SafeArea.h"
#include "ui/UIViewManager.h"
#include "ui/views/TellOthers.h"
#include "ui/views/ViewOverlays.h"

void UIViewLayer::Initialize(UIViewManager& viewManager, UIView& newView, int layer) {
    manager = &viewManager;
    view = &newView;
    cameraLayer = layer;
    screenChanged = viewManager.onScreenChanged.Subscribe([this] { HandleScreenChanged(); });
    orientationChanged = viewManager.onScreenOrientationChanged.Subscribe([this] { HandleScreenChanged(); });

    SceneObject& cameraObject = SceneObject::Create("ViewCamera", &Owner());
    camera = &cameraObject.Add<Camera>();
    camera->background = newView.backgroundColor;
    camera->clear = newView.backgroundColor == Color::clear ? Camera::Clear::Depth : Camera::Clear::Color;
    inputCamera = &cameraObject.Add<UICamera>();
    inputCamera->useTouch = false;  // the camera reads the first finger as the mouse
    inputCamera->blockOtherCameras = newView.blockOtherViews;
    if (newView.ShowBackfillQuad()) backfill = &SceneObject::Create("[BackFillQuad]", &Owner()).Add<ColorQuad>();
    ChangeLayer(layer);
    Prepare(newView);
    closed = newView.onClosed.Subscribe([this] { HandleCloseView(); });
    destroyed = newView.onDestroyed.Subscribe([this] { HandleViewDestroyed(); });
}

void UIViewLayer::ChangeLayer(int layer) {
    cameraLayer = layer;
    camera->cullingMask = inputCamera->eventReceiverMask = std::uint64_t{1} << layer;
    camera->depth = static_cast<float>(layer);
    if (backfill) backfill->Owner().SetLayer(layer);
    if (view) view->Owner().SetLayerOfTree(layer);
    Owner().SetName(fmt::format("ViewLayer {}", layer));
}

void UIViewLayer::Prepare(UIView& newView) {
    SceneObject& object = newView.Owner();
    object.SetParent(&Owner());
    object.SetLocalPosition(vec3(0));
    object.SetActive(true);
    AdjustViewAndCamSize();
    object.SetLayerOfTree(cameraLayer);
}

Camera* UIViewLayer::CameraOf(const SceneObject& object) {
    const UIViewLayer* layer = object.GetAbove<UIViewLayer>();
    return layer ? layer->camera.Get() : Camera::OfLayer(object.Layer());
}

// Fits the view into the safe part of the screen, and lets the camera show the whole screen.
void UIViewLayer::AdjustViewAndCamSize() {
    const Rect screen{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    const Rect safe = GetSafeArea();
    Rect area = view->ignoreSafeArea ? screen : safe;
    if (view->ignoreVerticalSafeArea) area = {area.x, screen.y, area.width, area.Top() - screen.y};
    if (area.width <= 0 || area.height <= 0) return;  // the window has no size: keep the last fit

    const vec2 size = view->CalculateViewSizeForScreen(area.Size());
    const float unitsPerPixel = size.y / area.height;
    if (backfill) backfill->SetSize(unitsPerPixel * 1.1f * screen.Size() * GetWindowInScreens());
    camera->orthographicSize = (size.y + unitsPerPixel * (screen.height - area.height)) / 2;
    camera->Owner().SetLocalPosition(vec3(unitsPerPixel * (screen.Center() - area.Center()), 0));
    for (UISafeAreaElement* element : view->Owner().GetAllInTree<UISafeAreaElement>())
        element->SetScreenAndSafeAreaRects(screen, safe);
    view->Element().SetSizeAndDoLayout(size);
    for (UIWindowElement* element : view->Owner().GetAllInTree<UIWindowElement>())
        element->SetSizeAndDoLayout(size * GetWindowInScreens());
}

void UIViewLayer::HandleScreenChanged() {
    if (!view) return;
    AdjustViewAndCamSize();
    view->Owner().Send("ScreenSizeChanged");
}

// ---- Appearing

void UIViewLayer::Tell(const char* message) { view->Owner().SendToTree(message); }

void UIViewLayer::TellWillAppear() {
    Tell("ViewWillAppear");
    if (animationState == AnimationState::AnimatingOut) return;  // an event handler has closed the view
    TellOthers(manager->viewWillAppear, *view);
    if (!view->ignoreFocus && animationState != AnimationState::AnimatingOut) Tell("ViewGotFocus");
}

void UIViewLayer::ShowView() {
    fiber->Start(FiberHelper::RunParallel({AnimateIn(), FadeBackfill(manager->backQuadAlpha)}));
}

namespace {

// A window that is opened for the first time appears some frames later, with the bars that it brings, and what lies
// below moves on meanwhile.
Routine WaitForPictures(std::vector<Handle<SceneObject>> parts) {
    for (const auto& part : parts) Renderer::Hide(*part);
    co_yield OnExit{[parts] { std::ranges::for_each(parts, Renderer::Unhide); }};
    while (Renderer::IsReadingPictures()) co_yield NextFrame{};
}

}  // namespace

Routine UIViewLayer::AnimateIn() {
    animationState = AnimationState::AnimatingIn;
    TellWillAppear();
    const bool showsWhatIsBelow = camera->clear == Camera::Clear::Depth && manager->StackCount() > 1;
    if (showsWhatIsBelow && Renderer::IsReadingPictures()) {
        auto parts = manager->Owner().Need<ViewOverlays>().BroughtBy(*view);
        parts.emplace_back(&view->Owner());
        co_yield WaitForPictures(std::move(parts));
    }
    co_yield RunBesideLayerAnimation(true);
    animationState = AnimationState::None;
    Tell("ViewDidAppear");
}

Routine UIViewLayer::RunBesideLayerAnimation(bool isIn) {
    std::vector<Routine> routines{isIn ? view->AnimateIn() : view->AnimateOut()};
    if (const auto animation = view->GetViewLayerAnimation())
        routines.push_back(isIn ? animation->AnimateIn(view) : animation->AnimateOut(view));
    co_yield FiberHelper::RunParallel(std::move(routines));
}

void UIViewLayer::DoPreFade() {
    TellWillAppear();
    fiber->Start(FadeBackfill(manager->backQuadAlpha));
}

void UIViewLayer::DoPostFade() {
    if (view && animationState != AnimationState::AnimatingOut) Tell("ViewDidAppear");
}

Routine UIViewLayer::FadeBackfill(float alphaTarget) {
    if (!backfill) co_return;
    const float start = backfill->GetColor().a;
    co_yield FiberAnimation::Animate(
        0.3f, [backfill = backfill, color = manager->backQuadColor, start, alphaTarget](float t) {
            if (backfill)
                backfill->SetColor(color.WithAlpha(start + (alphaTarget - start) * std::clamp(t, 0.0f, 1.0f)));
        });
}

void UIViewLayer::ToggleBackFill(bool isOn) {
    if (backfill) backfill->Owner().SetActive(isOn);
}

// ---- Closing

void UIViewLayer::CloseIfAskedBefore() {
    if (closed.IsActive() && view && view->IsClosing()) HandleCloseView();
}

void UIViewLayer::HandleCloseView() {
    closed.End();
    // When the program ends, the manager goes first.
    if (!manager) return;
    if (Renderer::IsHidden(view->Owner())) camera->SetEnabled(false);  // it doesn't come only to go
    fiber->Start(FiberHelper::RunParallel({AnimateClose(), FadeBackfill(0)}));
}

Routine UIViewLayer::AnimateClose() {
    animationState = AnimationState::AnimatingOut;
    TellWillDisappear();
    if (!hasNoTimeToAnimate) co_yield RunBesideLayerAnimation(false);
    FinishClose();
}

void UIViewLayer::CloseInstantly() {
    hasNoTimeToAnimate = true;
    if (isTellingOfTheEnd) return;  // the call that is reporting the end finishes the work
    closed.End();                   // else the next layer of this pooled view would close with this one's routine
    fiber->Terminate();
    if (std::exchange(animationState, AnimationState::AnimatingOut) != AnimationState::AnimatingOut)
        TellWillDisappear();
    FinishClose();
}

void UIViewLayer::HandleViewDestroyed() {
    isViewDestroyed = true;
    CloseInstantly();
}

void UIViewLayer::TellWillDisappear() {
    isTellingOfTheEnd = true;
    Tell("ViewWillDisappear");
    TellOthers(manager->viewWillDisappear, *view);
    if (!view->ignoreFocus) Tell("ViewLostFocus");
    isTellingOfTheEnd = false;
}

void UIViewLayer::FinishClose() {
    isTellingOfTheEnd = true;  // this is never reset: the layer ends only once
    destroyed.End();
    UIView& gone = *view;
    Tell("ViewDidDisappear");
    TellOthers(manager->viewDidDisappear, gone);
    manager->ReleaseView(gone, isViewDestroyed);
    camera->SetEnabled(false);  // the view is back in its place, where the camera would show it for a last frame
    manager->ReleaseLayer(*this, gone);
}

void UIViewLayer::PrepareOverlay(UIView& overlay, UIView& source) {
    SceneObject& object = overlay.Owner();
    object.SetParent(&Owner());
    object.SetLocalPosition(vec3(0));
    object.SetActive(true);
    overlay.Element().SetSizeAndDoLayout(source.Element().Size());
    object.SetLayerOfTree(cameraLayer);
}

void UIViewLayer::Destroyed() {
    screenChanged.End();
    orientationChanged.End();
    closed.End();
    destroyed.End();
    fiber->Terminate();
}
