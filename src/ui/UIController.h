#pragma once

#include <memory>

#include "boot/FullScreenManager.h"
#include "ui/UIViewManager.h"

template <class T>
class ScopedView;

// The narrow way to the screens for modules: shows their views, waits for the answer, and tells of views that come and
// go. Whenever the screen changes its owner, all views close in the middle of the change.
class IUIController {
public:
    virtual ~IUIController() = default;

    // A copy of a template, or an object that is destroyed when it has closed.
    template <class T>
    T* ShowView(const T& prefab) {
        return static_cast<T*>(Show(SceneObject::Clone(prefab.Owner()).template Need<T>()).View());
    }
    template <class T>
    void ShowViewInstance(T& view) {
        Show(view);
    }
    // Shows a view and waits until it has closed. `viewShown` can fill it before it is seen. The result is that of
    // Close.
    template <class T>
    Routine ShowAndWaitForView(const T* prefab, std::function<void(T&)> viewShown = {},
                               EnumeratorResult<std::any> result = {}) {
        return ShowAndWaitForViewInstance(&SceneObject::Clone(prefab->Owner()).template Need<T>(), std::move(viewShown),
                                          std::move(result));
    }
    template <class T>
    Routine ShowAndWaitForViewInstance(T* view, std::function<void(T&)> viewShown = {},
                                       EnumeratorResult<std::any> result = {}) {
        const UIViewState state = Show(*view);
        if (viewShown) viewShown(*view);
        return WaitForResult(state, std::move(result));
    }
    // Shows a view that is closed at the latest when the returned object is destroyed.
    template <class T>
    ScopedView<T> CreateScopedView(const T& prefab) {
        return ScopedView<T>(*this, prefab);
    }

    virtual Routine FadeCameraFrontFill(float target, float duration) = 0;
    virtual float FrontFill() const = 0;
    virtual void SetFrontFill(float alpha) = 0;
    virtual UICamera* GetCameraFromView(const UIView& view) const = 0;
    virtual UIView* TopView() const = 0;
    virtual bool AnyViewsAnimating() const = 0;

    Event<UIView&> ViewCreated, ViewDestroyed, ViewWillDisappear;

protected:
    virtual UIViewState Show(UIView& view) = 0;
    static Routine WaitForResult(UIViewState state, EnumeratorResult<std::any> result);
};

class UIController final : public IUIController {
public:
    UIController(UIViewManager& viewManager, IFullScreenManager& fullScreenManager);

    Routine FadeCameraFrontFill(float target, float duration) override {
        return viewManager.FadeCameraFrontFill(target, duration);
    }
    float FrontFill() const override { return viewManager.FrontFill(); }
    void SetFrontFill(float alpha) override { viewManager.SetFrontFill(alpha); }
    UICamera* GetCameraFromView(const UIView& view) const override {
        return viewManager.FindCameraFromObjectLayer(view.Owner().Layer());
    }
    UIView* TopView() const override { return viewManager.GetTopLayerView(); }
    bool AnyViewsAnimating() const override { return viewManager.AnyViewsAnimating(); }

protected:
    UIViewState Show(UIView& view) override { return viewManager.ShowViewInstance(view, {}); }

private:
    UIViewManager& viewManager;
    Subscription appearing, leaving, disappearing;
};

template <class T>
class ScopedView {
public:
    ScopedView(IUIController& controller, const T& prefab) : controller(controller), prefab(&prefab) {}
    ScopedView(ScopedView&&) = default;
    ~ScopedView() { Dispose(); }

    T* CreateView() {
        view = controller.ShowView(*prefab);
        return view.Get();
    }
    void Dispose() {
        if (view && !view->IsClosing()) view->Close(0);
        view = nullptr;
    }

private:
    IUIController& controller;
    Handle<T> view;
    const T* prefab;
};
