#include "ui/UIViewManager.h"

#include <algorithm>

#include "base/Errors.h"
#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "ui/views/ScreenFade.h"
#include "ui/views/TellOthers.h"
#include "ui/views/ViewAnimationAtStackChange.h"
#include "ui/views/ViewOverlays.h"
#include "ui/views/ViewPools.h"

namespace {

Handle<UIViewManager> instance;
std::function<std::string(const std::string&)> localization;

}  // namespace

// ---- Life

UIViewManager& UIViewManager::CreateInstance(std::function<std::string(const std::string&)> localize,
                                             float backQuadAlpha) {
    if (instance) Fail("there is a view manager already");
    localization = std::move(localize);
    instance = &SceneObject::Create("_ViewManager").SurviveSceneChanges().Add<UIViewManager>();
    instance->backQuadAlpha = backQuadAlpha;
    return *instance;
}

UIViewManager& UIViewManager::Instance() { return *instance; }
bool UIViewManager::Exists() { return static_cast<bool>(instance); }
std::string UIViewManager::Localize(const std::string& key) {
    return instance && localization ? localization(key) : key;
}

void UIViewManager::Created() {
    pools = &Owner().Add<ViewPools>();
    overlays = &Owner().Add<ViewOverlays>();
    fade = &Owner().Add<ScreenFade>();
    fade->SetLayer(firstLayer);
    Owner().Add<ViewAnimationAtStackChange>();
}

void UIViewManager::Update() {
    const vec3 size(Screen::Width(), Screen::Height(), Screen::Margin());
    const bool hasNewSize = size != screenSize,
               hasNewOrientation = orientation != static_cast<int>(Screen::Orientation());
    if (!hasNewSize && !hasNewOrientation) return;
    screenSize = size;
    orientation = static_cast<int>(Screen::Orientation());
    fade->FitScreen();
    if (hasNewSize) onScreenChanged.Raise();
    if (hasNewOrientation) onScreenOrientationChanged.Raise();
    overlays->FitScreen();
}

// ---- Views and their pools

bool UIViewManager::HasDynamicView(const std::string& name) const { return pools->Has(name); }
void UIViewManager::AddNewViewToPool(const UIView& prefab) {
    if (!HasDynamicView(prefab.Owner().Name())) pools->Add(prefab);
}
void UIViewManager::AddOrReplaceView(const UIView& prefab) { pools->Add(prefab); }

UIView* UIViewManager::GetView(const TypeInfo& type, ViewParameters parameters) {
    return Load(pools->Take(type), std::move(parameters));
}

namespace {

// Destroys a view that can't be loaded: nobody will show it, but some camera would see it.
void LoadOrDestroy(UIView& view, ViewParameters parameters) {
    try {
        view.LoadedFromPool(std::move(parameters));
    } catch (...) {
        view.Owner().SetActive(false);
        view.Owner().Destroy();
        throw;
    }
}

}  // namespace

UIView* UIViewManager::Load(UIView* view, ViewParameters parameters) {
    if (!view) return nullptr;
    LoadOrDestroy(*view, std::move(parameters));
    TellOthers(onViewWillAppear, *view);
    return view;
}

void UIViewManager::ReleaseView(UIView& view, bool isDestroyed) {
    overlays->ReleaseAllOf(view);
    TellOthers(onViewWillRelease, view);
    pools->TakeBack(view, isDestroyed);
}

// ---- The stack

UIViewState UIViewManager::ShowView(const TypeInfo& type, ViewParameters parameters) {
    UIView* view = GetView(type, std::move(parameters));
    if (!view) Fail("there is no template {}.xml for this view", type.name);
    return Show(*view);
}

UIViewState UIViewManager::ShowView(const std::string& name, ViewParameters parameters) {
    UIView* view = Load(pools->Take(name), std::move(parameters));
    if (!view) Fail("there is no view with the name '{}'", name);
    return Show(*view);
}

UIViewState UIViewManager::ShowViewInstance(UIView& view, ViewParameters parameters) {
    LoadOrDestroy(view, std::move(parameters));
    UIViewState state = Show(view);
    TellOthers(onViewWillAppear, view);
    return state;
}

UIViewState UIViewManager::ShowViewFromPrefab(const UIView& prefab, ViewParameters parameters) {
    return ShowViewInstance(SceneObject::Clone(prefab.Owner(), &Owner()).Need<UIView>(), std::move(parameters));
}

UIViewState UIViewManager::Show(UIView& view) {
    UIViewLayer& layer = ObtainLayer(view);
    UIViewState state(view);
    // The caller need not keep the handle: the subscription keeps the shared result alive until the view is released.
    auto subscription = std::make_shared<Subscription>();
    *subscription = onViewWillRelease.Subscribe([subscription, shown = &view, result = state.result](UIView& released) {
        if (&released != shown) return;
        *result = released.ClosingResult().has_value() ? released.ClosingResult() : std::any(0);
        subscription->End();
    });
    layer.ShowView();
    if (GetViewLayerWithView(view) == &layer) TellOthers(onViewStackPush, view);
    layer.CloseIfAskedBefore();
    return state;
}

UIViewLayer& UIViewManager::ObtainLayer(UIView& view) {
    LogAction("Obtain:" + view.Owner().Name());
    UIViewLayer* below = TopLayer();
    int number = view.useBottomViewZone ? bottomZoneLayer : firstLayer;
    if (!view.useBottomViewZone) {
        // The new layer goes above all others, even above one that was moved to the top. Only the bottom zone keeps its
        // number.
        for (const auto& other : layerStack) {
            const bool isAtBottom = other->View() && other->View()->useBottomViewZone;
            if (!isAtBottom) number = std::max(number, other->CameraLayer() + 1);
        }
    }
    const auto isTaken = [&](const auto& layer) { return layer->CameraLayer() == number; };
    while (std::ranges::any_of(layerStack, isTaken)) ++number;
    if (number > lastLayer) {
        RenumberLayers();
        number = firstLayer + StackCount();
    }
    auto& layer = SceneObject::Create("ViewLayer", &Owner()).Add<UIViewLayer>();
    layer.Initialize(*this, view, number);
    if (below && !below->View()->ignoreFocus && !view.useBottomViewZone)
        below->View()->Owner().SendToTree("ViewLostFocus");
    if (view.blockOtherViews) UICamera::LetGo();  // of what the view covers
    layerStack.emplace_back(&layer);
    if (FrontFill() == 0) SetFrontFill(0);  // removes the fill that covered the empty screen
    fade->SetLayer(number + 1);
    return layer;
}

void UIViewManager::RenumberLayers() {
    auto sorted = layerStack;
    std::ranges::stable_sort(sorted, {}, [](const auto& layer) { return layer->CameraLayer(); });
    for (int number = firstLayer; const auto& layer : sorted) layer->ChangeLayer(number++);
}

void UIViewManager::ReleaseLayer(UIViewLayer& layer, UIView& view) {
    LogAction("Release:" + view.Owner().Name());
    std::erase(layerStack, Handle<UIViewLayer>(&layer));
    overlays->ReleaseAllOf(view);  // the view may have asked for another overlay while it was released
    UIViewLayer* top = TopLayer();
    if (top && !top->View()->ignoreFocus && !view.useBottomViewZone) top->View()->Owner().SendToTree("ViewGotFocus");
    TellOthers(onViewStackPop, view);
    layer.Owner().Destroy();
}

void UIViewManager::MoveLayerToTop(UIViewLayer& layer) {
    LogAction("MoveToTop:" + (layer.View() ? layer.View()->Owner().Name() : "null"));
    int highest = firstLayer - 1;
    for (const auto& other : layerStack) highest = std::max(highest, other->CameraLayer());
    if (&layer == TopLayer() || layer.CameraLayer() == highest) return;
    layer.ChangeLayer(highest + 1);
    fade->SetLayer(highest + 2);
}

void UIViewManager::CloseAll(const std::vector<UIView*>& except) {
    LogAction("CloseAll");
    const auto all = layerStack;
    for (auto layer = all.rbegin(); layer != all.rend(); ++layer) {
        // Event handlers may have closed the layer meanwhile.
        const bool isThere = std::ranges::find(layerStack, *layer) != layerStack.end() && *layer && (*layer)->View();
        if (isThere && std::ranges::find(except, (*layer)->View()) == except.end() &&
            !(*layer)->View()->useBottomViewZone)
            (*layer)->CloseInstantly();
    }
}

bool UIViewManager::IsCovered(const UIView* view) const {
    for (int i = StackCount() - 1; i >= 0; --i) {
        const UIView* above = GetAtIndex(i);
        if (above == view) return false;
        if (above && above->blockOtherViews) return true;
    }
    return false;
}

UIViewLayer* UIViewManager::TopLayer() const {
    for (auto layer = layerStack.rbegin(); layer != layerStack.rend(); ++layer) {
        if ((*layer)->View() && !(*layer)->View()->useBottomViewZone) return layer->Get();
    }
    return nullptr;
}

UIView* UIViewManager::FindView(const TypeInfo& type) const {
    for (auto layer = layerStack.rbegin(); layer != layerStack.rend(); ++layer) {
        UIView* view = (*layer)->View();
        if (view && view->Type().Is(type)) return view;
    }
    return nullptr;
}

UIViewLayer* UIViewManager::GetViewLayerWithView(const UIView& view) const {
    for (const auto& layer : layerStack) {
        if (layer->View() == &view) return layer.Get();
    }
    return nullptr;
}

UICamera* UIViewManager::FindCameraFromObjectLayer(int number) const {
    for (const auto& layer : layerStack) {
        if (layer->CameraLayer() == number) return &layer->InputCamera();
    }
    return nullptr;
}

// A notice, which takes neither taps nor the focus, leaves the back key to others, too.
UICamera* UIViewManager::FindTopMostCameraWithViews() const {
    for (auto layer = layerStack.rbegin(); layer != layerStack.rend(); ++layer) {
        const UIView* view = (*layer)->View();
        if (view && (view->blockOtherViews || !view->ignoreFocus)) return &(*layer)->InputCamera();
    }
    return nullptr;
}

bool UIViewManager::AnyViewsAnimating() const {
    return std::ranges::any_of(layerStack,
                               [](const auto& layer) { return layer->State() != UIViewLayer::AnimationState::None; });
}

std::vector<std::string> UIViewManager::GetViewNameStack() const {
    std::vector<std::string> names;
    for (const auto& layer : layerStack) names.push_back(layer->View() ? layer->View()->Owner().Name() : "null");
    return names;
}

void UIViewManager::LogAction(std::string what) {
    recentActions.push_back({std::move(what), static_cast<int>(Time::FrameCount()), GetViewNameStack()});
    if (recentActions.size() > 10) recentActions.pop_front();
}

bool UIViewManager::IsEscapeKeyDownAndAvailable(int layer) const {
    if (UICamera::InputDisabled() || !Input::WentDown(Key::Escape) || layerStack.empty()) return false;
    return UICamera::FindCameraForLayer(layer) == FindTopMostCameraWithViews();
}

// ---- Fades

float UIViewManager::FrontFill() const { return fade->Alpha(); }
void UIViewManager::SetFrontFill(float alpha) { fade->SetAlpha(alpha, layerStack.empty()); }
void UIViewManager::SetFrontFillColor(Color color) { fade->SetColor(color); }

Routine UIViewManager::FadeCameraFrontFill(float target, float duration, int pauseFrames) {
    for (int i = 0; i < pauseFrames; ++i) co_yield NextFrame{};
    if (duration <= 0) duration = 0.3f;
    UICamera::DisableInput();
    co_yield OnExit{[] { UICamera::EnableInput(); }};
    const float start = FrontFill();
    for (float time = 0; time < duration; time += std::min(Time::Delta(), 0.033f)) {
        SetFrontFill(start + (target - start) * time / duration);
        co_yield NextFrame{};
    }
    SetFrontFill(target);
}

void UIViewManager::StartFadeUp(float duration) { fadeFiber->Start(FadeCameraFrontFill(0, duration, 1)); }

Routine UIViewManager::WaitForFadeUp() {
    while (!fadeFiber->IsTerminated()) co_yield NextFrame{};
}
Routine UIViewManager::WaitForFadeDown() {
    while (isFadingToNewView) co_yield NextFrame{};
}
Routine UIViewManager::WaitForFadeAndSwitch() {
    while (!fiber->IsTerminated()) co_yield NextFrame{};
}

void UIViewManager::FadeAndSwitchView(const TypeInfo& type, ViewParameters parameters, bool withAnimation) {
    fiber->Start(RunFadeAndSwitch(&type, std::move(parameters), withAnimation));
}

Routine UIViewManager::RunFadeAndSwitch(const TypeInfo* type, ViewParameters parameters, bool withAnimation) {
    isFadingToNewView = true;
    co_yield OnExit{[this] { isFadingToNewView = false; }};
    if (layerStack.empty()) {
        SetFrontFill(1);
    } else {
        co_yield FadeCameraFrontFill(1);
        onFadedToBlack.Raise();
        CloseAll();
    }
    UIView* view = GetView(*type, std::move(parameters));
    if (!view) Fail("there is no template {}.xml for this view", type->name);
    const Handle<UIViewLayer> layer = &ObtainLayer(*view);
    isFadingToNewView = false;
    if (withAnimation) {
        layer->ShowView();
        layer->CloseIfAskedBefore();
        StartFadeUp();
        co_return;
    }
    layer->DoPreFade();
    StartFadeUp();
    co_yield WaitForFadeUp();
    if (!layer) co_return;
    layer->DoPostFade();
    layer->CloseIfAskedBefore();
}

// ---- Overlays

UIView* UIViewManager::ObtainOverlay(const TypeInfo& type, UIView& user) { return overlays->Obtain(type, user); }
void UIViewManager::ReleaseOverlay(const TypeInfo& type, UIView* user) { overlays->Release(type, user); }
UIView* UIViewManager::FindOverlay(const TypeInfo& type) const { return overlays->Find(type); }
