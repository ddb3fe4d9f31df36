#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "runtime/Fiber.h"
#include "ui/UIView.h"
#include "ui/UIViewLayer.h"

class ScreenFade;
class ViewOverlays;
class ViewPools;

// A view that was shown. Its routine ends, and the result is there, when the view has gone: after its animation, not
// when Close was called. It is 0 for a view that closed without one.
class UIViewState {
public:
    explicit UIViewState(UIView& view) : view(&view) {}

    UIView* View() const { return view.Get(); }
    const std::any& ClosingResult() const { return *result; }
    // The result as a number, -1 while there is none or when it is something else.
    int ClosingNumber() const {
        const int* number = std::any_cast<int>(result.get());
        return number ? *number : -1;
    }
    Routine WaitForClose() const { return Wait(result); }

protected:
    friend class UIViewManager;
    static Routine Wait(std::shared_ptr<std::any> result) {
        while (!result->has_value()) co_yield NextFrame{};
    }

    Handle<UIView> view;
    std::shared_ptr<std::any> result = std::make_shared<std::any>();
};

template <class T>
class UIViewStateGeneric : public UIViewState {
public:
    explicit UIViewStateGeneric(UIViewState state) : UIViewState(std::move(state)) {}
    T* View() const { return static_cast<T*>(UIViewState::View()); }
    T* operator->() const { return View(); }
};

// Shows views that somebody made: for modules that need no more, and may be given something else in its place.
class IViewPresenter {
public:
    virtual ~IViewPresenter() = default;
    virtual UIViewState ShowViewFromPrefab(const UIView& prefab, ViewParameters parameters = {}) = 0;
    virtual UIViewState ShowViewInstance(UIView& view, ViewParameters parameters = {}) = 0;
};

// Shows, stacks, finds and closes the screens and dialogs. Each lives on a layer of its own; the later one lies on top.
class UIViewManager final : public Component, public IViewPresenter {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    // Makes the one manager of the scene. Texts of templates go through `localize`.
    static UIViewManager& CreateInstance(std::function<std::string(const std::string&)> localize = {},
                                         float backQuadAlpha = 0.75f);
    static UIViewManager& Instance();
    static bool Exists();
    static std::string Localize(const std::string& key);

    // Shows a view by its class or by its name, or an instance of its own that is destroyed when it has closed. The
    // view has appeared, and got the focus, when the call returns; its animation goes on.
    template <class T, class... Parameters>
    UIViewStateGeneric<T> ShowView(Parameters... parameters) {
        return UIViewStateGeneric<T>(ShowView(TypeOf<T>(), {ViewParameter(std::move(parameters))...}));
    }
    UIViewState ShowView(const TypeInfo& type, ViewParameters parameters);
    UIViewState ShowView(const std::string& name, ViewParameters parameters);
    UIViewState ShowViewInstance(UIView& view, ViewParameters parameters = {}) override;
    UIViewState ShowViewFromPrefab(const UIView& prefab, ViewParameters parameters = {}) override;

    // Views whose templates aren't named in the settings are known by the name of their object.
    bool HasDynamicView(const std::string& name) const;
    void AddNewViewToPool(const UIView& prefab);  // does nothing when there is a view with this name already
    void AddOrReplaceView(const UIView& prefab);

    // Takes a view from its pool and loads it, without showing it. Null when the view is unknown.
    UIView* GetView(const TypeInfo& type, ViewParameters parameters);

    // Closes all views without animation, except those given here and those of the bottom zone.
    void CloseAll(const std::vector<UIView*>& except = {});

    // The topmost view of this class that is shown, or null.
    template <class T>
    T* FindView() const {
        for (auto layer = layerStack.rbegin(); layer != layerStack.rend(); ++layer) {
            if (T* found = (*layer)->View() ? (*layer)->View()->Owner().Get<T>() : nullptr) return found;
        }
        return nullptr;
    }
    UIView* FindView(const TypeInfo& type) const;
    UIViewLayer* TopLayer() const;
    UIView* GetTopLayerView() const { return TopLayer() ? TopLayer()->View() : nullptr; }
    bool IsCovered(const UIView* view) const;  // whether a view above it takes the taps; a notice doesn't
    UIViewLayer* GetViewLayerWithView(const UIView& view) const;
    UICamera* FindCameraFromObjectLayer(int layer) const;
    UICamera* FindTopMostCameraWithViews() const;
    bool AnyViewsAnimating() const;
    int StackCount() const { return static_cast<int>(layerStack.size()); }
    UIView* GetAtIndex(int index) const {
        return index >= 0 && index < StackCount() ? layerStack[static_cast<std::size_t>(index)]->View() : nullptr;
    }
    std::vector<std::string> GetViewNameStack() const;
    void MoveLayerToTop(UIViewLayer& layer);

    // What happened last, the oldest first: for crash reports.
    struct Action {
        std::string what;
        int frame;
        std::vector<std::string> viewStack;
    };
    const std::deque<Action>& RecentActions() const { return recentActions; }
    void LogAction(std::string what);

    // Whether the back key was pressed in this frame, and the view on this layer should react.
    bool IsEscapeKeyDownAndAvailable(int layer) const;

    // The colour in front of everything, from 0 to 1; a fade holds the input off.
    float FrontFill() const;
    void SetFrontFill(float alpha);
    void SetFrontFillColor(Color color);
    Routine FadeCameraFrontFill(float target, float duration = 0, int pauseFrames = 0);
    void StartFadeUp(float duration = 0);
    Routine WaitForFadeUp();
    Routine WaitForFadeDown();
    Routine WaitForFadeAndSwitch();
    bool IsFading() const { return !fadeFiber->IsTerminated() || isFadingToNewView; }

    // Dips to black, closes all views, and shows this one.
    template <class T, class... Parameters>
    void FadeAndSwitchView(bool withAnimation, Parameters... parameters) {
        FadeAndSwitchView(TypeOf<T>(), {ViewParameter(std::move(parameters))...}, withAnimation);
    }
    void FadeAndSwitchView(const TypeInfo& type, ViewParameters parameters, bool withAnimation);

    // Gets a view that several others share. If that isn't possible, this returns null and changes nothing.
    template <class T>
    T* ObtainOverlay(UIView& user) {
        return static_cast<T*>(ObtainOverlay(TypeOf<T>(), user));
    }
    template <class T>
    void ReleaseOverlay() {
        ReleaseOverlay(TypeOf<T>(), nullptr);
    }
    template <class T>
    T* FindOverlay() const {
        return static_cast<T*>(FindOverlay(TypeOf<T>()));
    }

    Event<UIView&> viewWillAppear, viewWillDisappear, viewDidDisappear;  // for analytics and the like
    Event<UIView&> onViewStackPush, onViewStackPop;
    Event<UIView&> onViewWillAppear, onViewWillRelease;  // taken from its pool, about to go back
    Event<> onScreenChanged, onScreenOrientationChanged, onFadedToBlack;

    // The colour between a dialog and the views that it covers.
    Color backQuadColor = Color::black;
    float backQuadAlpha = 0.75f;

    // Used by the layers and the overlays. A view that is being destroyed isn't returned to its pool.
    void ReleaseView(UIView& view, bool isDestroyed = false);
    void ReleaseLayer(UIViewLayer& layer, UIView& view);

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override { fiber->Terminate(), fadeFiber->Terminate(); }

private:
    static constexpr int firstLayer = 20, bottomZoneLayer = 30, lastLayer = 62;

    UIView* Load(UIView* view, ViewParameters parameters);
    UIViewState Show(UIView& view);
    UIViewLayer& ObtainLayer(UIView& view);
    void RenumberLayers();
    Routine RunFadeAndSwitch(const TypeInfo* type, ViewParameters parameters, bool withAnimation);
    UIView* ObtainOverlay(const TypeInfo& type, UIView& user);
    void ReleaseOverlay(const TypeInfo& type, UIView* user);
    UIView* FindOverlay(const TypeInfo& type) const;

    std::vector<Handle<UIViewLayer>> layerStack;
    std::deque<Action> recentActions;
    // Components on the manager's own object.
    Handle<ViewPools> pools;
    Handle<ViewOverlays> overlays;
    Handle<ScreenFade> fade;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>(), fadeFiber = std::make_shared<Fiber>();
    bool isFadingToNewView = false;
    vec3 screenSize{0};  // with the margin beside it
    int orientation = 0;
};

template <class T>
T* UIView::ObtainOverlay() {
    return UIViewManager::Instance().ObtainOverlay<T>(*this);
}
template <class T>
void UIView::ReleaseOverlay() {
    UIViewManager::Instance().ReleaseOverlay<T>();
}
