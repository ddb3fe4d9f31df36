#include "ui/UIViewManager.h"

#include <algorithm>

#include "base/Errors.h"
#include "engine/app/Screen.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "runtime/FiberHelper.h"
#include "ui/UIProjectSettings.h"

namespace {

Handle<UIViewManager> instance;
std::function<std::string(const std::string&)> localization;

}  // namespace

// ---- Life

UIViewManager& UIViewManager::CreateInstance(std::function<std::string(const std::string&)> localize,
                                             float backQuadAlpha) {
    if (instance) Fail("there is a view manager already");
    localization = std::move(localize);
    SceneObject& object = SceneObject::Create("_ViewManager");
    object.SurviveSceneChanges();
    instance = &object.Add<UIViewManager>();
    instance->backQuadAlpha = backQuadAlpha;
    return *instance;
}

UIViewManager& UIViewManager::Instance() { return *instance; }
std::string UIViewManager::Localize(const std::string& key) { return localization ? localization(key) : key; }

void UIViewManager::Created() {
    poolRoot = &SceneObject::Create("_ViewPool", &Owner());
    fadeObject = &SceneObject::Create("FadeObject", &Owner());
    fadeCamera = &fadeObject->Add<Camera>();
    fadeCamera->orthographicSize = 1;
    fadeCamera->clear = Camera::Clear::Depth;
    fadeQuad = &SceneObject::Create("quad", fadeObject.Get()).Add<ColorQuad>();
    SetFadeLayer(firstLayer);
    fadeObject->SetActive(false);
}

void UIViewManager::SetFadeLayer(int layer) {
    fadeCamera->cullingMask = std::uint64_t{1} << layer;
    fadeCamera->depth = static_cast<float>(layer);
    fadeQuad->Owner().SetLayer(layer);
}

void UIViewManager::Update() {
    const vec2 size(Screen::Width(), Screen::Height());
    const bool hasNewSize = size != screenSize,
               hasNewOrientation = orientation != static_cast<int>(Screen::Orientation());
    if (!hasNewSize && !hasNewOrientation) return;
    screenSize = size;
    orientation = static_cast<int>(Screen::Orientation());
    if (size.y > 0) fadeQuad->SetSize({2 * size.x / size.y, 2});
    if (hasNewSize) onScreenChanged.Raise();
    if (hasNewOrientation) onScreenOrientationChanged.Raise();
    for (auto& [type, overlay] : overlays) {
        PlaceOverlay(overlay);
        overlay.view->Owner().Send("ScreenSizeChanged");
    }
}

// ---- Pools

UIViewManager::ViewPool& UIViewManager::FindPool(const TypeInfo& type) {
    if (const auto known = pools.find(&type); known != pools.end()) return known->second;
    const auto settings = UIProjectSettings::Get();
    const std::string path = settings ? settings->FindTemplate(type) : "";
    SceneObject* prefab = path.empty() ? nullptr : Resources::LoadTemplate(path);
    UIView* view = prefab ? prefab->Get<UIView>() : nullptr;
    if (!view) Fail("there is no template for the view '{}' in the UI settings", type.name);
    ViewPool& pool = pools[&type];
    pool.prefab = prefab;
    for (int i = 0; i < view->poolingAmount; ++i) CreateAvailable(pool);
    return pool;
}

void UIViewManager::CreateAvailable(ViewPool& pool) {
    SceneObject& object = SceneObject::Clone(*pool.prefab, poolRoot.Get());
    object.SetActive(false);
    pool.available.emplace_back(&object.Need<UIView>());
}

UIView& UIViewManager::GetView(const TypeInfo& type, ViewParameters parameters) {
    ViewPool& pool = FindPool(type);
    if (pool.available.empty()) CreateAvailable(pool);
    UIView& view = *pool.available.front();
    pool.available.pop_front();
    pool.used.emplace_back(&view);
    view.Owner().SetActive(true);
    view.LoadedFromPool(std::move(parameters));
    onViewWillAppear.Raise(view);
    return view;
}

void UIViewManager::ReleaseView(UIView& view) {
    ReleaseViewFromOverlays(view);
    onViewWillRelease.Raise(view);
    for (auto& [type, pool] : pools) {
        const auto used = std::ranges::find(pool.used, Handle<UIView>(&view));
        if (used == pool.used.end()) continue;
        pool.used.erase(used);
        view.ReleasedToPool();
        view.Owner().SetActive(false);
        view.Owner().SetParent(poolRoot.Get());
        if (view.poolingAmount > 0)
            pool.available.emplace_back(&view);
        else
            view.Owner().Destroy();
        return;
    }
}

// ---- The stack

UIViewState UIViewManager::ShowView(const TypeInfo& type, ViewParameters parameters) {
    return Show(GetView(type, std::move(parameters)));
}

UIViewState UIViewManager::Show(UIView& view) {
    UIViewLayer& layer = ObtainLayer(view);
    UIViewState state(view);
    // The handle need not be kept: the result is delivered through what it shares.
    auto subscription = std::make_shared<Subscription>();
    *subscription = onViewWillRelease.Subscribe([subscription, shown = &view, result = state.result](UIView& released) {
        if (&released != shown) return;
        *result = released.ClosingResult().has_value() ? released.ClosingResult() : std::any(0);
        subscription->End();
    });
    layer.ShowView();
    onViewStackPush.Raise(view);
    return state;
}

UIViewLayer& UIViewManager::ObtainLayer(UIView& view) {
    UIViewLayer* below = TopLayer();
    int number = view.useBottomViewZone ? bottomZoneLayer : below ? below->CameraLayer() + 1 : firstLayer;
    if (number > lastLayer) {
        RenumberLayers();
        number = below->CameraLayer() + 1;
    }
    auto& layer = SceneObject::Create("ViewLayer", &Owner()).Add<UIViewLayer>();
    layer.Initialize(*this, view, number);
    if (below && !below->View()->ignoreFocus && !view.useBottomViewZone)
        below->View()->Owner().SendToTree("ViewLostFocus");
    layerStack.emplace_back(&layer);
    SetFadeLayer(number + 1);
    return layer;
}

void UIViewManager::RenumberLayers() {
    auto sorted = layerStack;
    std::ranges::stable_sort(sorted, {}, [](const auto& layer) { return layer->CameraLayer(); });
    for (int number = firstLayer; const auto& layer : sorted) layer->ChangeLayer(number++);
}

void UIViewManager::ReleaseLayer(UIViewLayer& layer, UIView& view) {
    std::erase(layerStack, Handle<UIViewLayer>(&layer));
    UIViewLayer* top = TopLayer();
    if (top && !top->View()->ignoreFocus && !view.useBottomViewZone) top->View()->Owner().SendToTree("ViewGotFocus");
    onViewStackPop.Raise(view);
    layer.Owner().Destroy();
    if (frontFill == 0) SetFrontFill(0);
}

void UIViewManager::MoveLayerToTop(UIViewLayer& layer) {
    int highest = firstLayer - 1;
    for (const auto& other : layerStack) highest = std::max(highest, other->CameraLayer());
    if (&layer == TopLayer() || layer.CameraLayer() == highest) return;
    layer.ChangeLayer(highest + 1);
    SetFadeLayer(highest + 2);
}

void UIViewManager::CloseAll(const std::vector<UIView*>& except) {
    const auto all = layerStack;
    for (auto layer = all.rbegin(); layer != all.rend(); ++layer) {
        // Handlers may have closed it meanwhile.
        const bool isThere = std::ranges::find(layerStack, *layer) != layerStack.end() && *layer && (*layer)->View();
        if (isThere && std::ranges::find(except, (*layer)->View()) == except.end() &&
            !(*layer)->View()->useBottomViewZone)
            (*layer)->CloseInstantly();
    }
}

UIViewLayer* UIViewManager::TopLayer() const {
    for (auto layer = layerStack.rbegin(); layer != layerStack.rend(); ++layer) {
        if ((*layer)->View() && !(*layer)->View()->useBottomViewZone) return layer->Get();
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

bool UIViewManager::AnyViewsAnimating() const {
    return std::ranges::any_of(layerStack,
                               [](const auto& layer) { return layer->State() != UIViewLayer::AnimationState::None; });
}

std::vector<std::string> UIViewManager::GetViewNameStack() const {
    std::vector<std::string> names;
    for (const auto& layer : layerStack) names.push_back(layer->View() ? layer->View()->Owner().Name() : "null");
    return names;
}

bool UIViewManager::IsEscapeKeyDownAndAvailable(int layer) const {
    if (UICamera::InputDisabled() || !Input::WentDown(Key::Escape) || layerStack.empty()) return false;
    return UICamera::FindCameraForLayer(layer) == &layerStack.back()->InputCamera();
}

UIViewState UIViewManager::ShowViewInstance(UIView& view, ViewParameters parameters) {
    view.LoadedFromPool(std::move(parameters));
    UIViewState state = Show(view);
    onViewWillAppear.Raise(view);
    return state;
}

UIViewState UIViewManager::ShowViewFromPrefab(const UIView& prefab, ViewParameters parameters) {
    return ShowViewInstance(SceneObject::Clone(prefab.Owner(), poolRoot.Get()).Need<UIView>(), std::move(parameters));
}

// ---- Fades

void UIViewManager::SetFrontFill(float alpha) {
    frontFill = alpha;
    if (alpha > 0) fadeQuad->SetColor(frontFillColor.WithAlpha(alpha));
    // Without any view the last colour stays on the screen.
    fadeObject->SetActive(alpha > 0 || layerStack.empty());
}

void UIViewManager::SetFrontFillColor(Color color) {
    frontFillColor = color;
    SetFrontFill(frontFill);
}

Routine UIViewManager::FadeCameraFrontFill(float target, float duration, int pauseFrames) {
    for (int i = 0; i < pauseFrames; ++i) co_yield NextFrame{};
    if (duration <= 0) duration = 0.3f;
    UICamera::DisableInput();
    co_yield OnExit{[] { UICamera::EnableInput(); }};
    const float start = frontFill;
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
    const Handle<UIViewLayer> layer = &ObtainLayer(GetView(*type, std::move(parameters)));
    isFadingToNewView = false;
    if (withAnimation) {
        layer->ShowView();
        StartFadeUp();
        co_return;
    }
    layer->DoPreFade();
    StartFadeUp();
    co_yield WaitForFadeUp();
    if (layer) layer->DoPostFade();
}

// ---- Overlays

UIView* UIViewManager::ObtainOverlay(const TypeInfo& type, UIView& user) {
    if (!GetViewLayerWithView(user)) return nullptr;
    Overlay& overlay = overlays[&type];
    if (!overlay.view) {
        overlay.view = &GetView(type, {});
        overlay.view->Owner().SendToTree("ViewWillAppear");
        overlay.view->Owner().SendToTree("ViewDidAppear");
    }
    overlay.users.emplace_back(&user);
    PlaceOverlay(overlay);
    return overlay.view.Get();
}

// On the layer of its newest user, as large on the screen as on that of its oldest.
void UIViewManager::PlaceOverlay(Overlay& overlay) {
    UIView& newest = *overlay.users.back();
    UIViewLayer* layer = GetViewLayerWithView(newest);
    UIViewLayer* oldest = GetViewLayerWithView(*overlay.users.front());
    if (!layer || !oldest) return;
    layer->PrepareOverlay(*overlay.view, newest);
    const float scale = layer->ViewCamera().orthographicSize / oldest->ViewCamera().orthographicSize;
    overlay.view->Owner().SetLocalScale({scale, scale, overlay.view->Owner().LocalScale().z});
    overlay.view->Element().SetSizeAndDoLayout(newest.Element().Size() / scale);
}

void UIViewManager::ReleaseOverlay(const TypeInfo& type, UIView* user) {
    const auto found = overlays.find(&type);
    if (found == overlays.end()) return;
    Overlay& overlay = found->second;
    if (user)
        std::erase(overlay.users, Handle<UIView>(user));
    else if (!overlay.users.empty())
        overlay.users.pop_back();
    if (!overlay.users.empty()) return PlaceOverlay(overlay);

    const Handle<UIView> view = overlay.view;
    overlays.erase(found);
    view->Owner().SendToTree("ViewWillDisappear");
    view->Owner().SendToTree("ViewDidDisappear");
    ReleaseView(*view);
}

void UIViewManager::ReleaseViewFromOverlays(UIView& view) {
    std::vector<const TypeInfo*> used;
    for (const auto& [type, overlay] : overlays) {
        if (std::ranges::find(overlay.users, Handle<UIView>(&view)) != overlay.users.end()) used.push_back(type);
    }
    for (const TypeInfo* type : used) ReleaseOverlay(*type, &view);
}
