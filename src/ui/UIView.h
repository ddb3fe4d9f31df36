#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Color.h"
#include "base/Enumeration.h"
#include "base/Name.h"
#include "engine/assets/Asset.h"
#include "runtime/Routine.h"
#include "ui/UIElement.h"

class UIView;
class UIViewLayer;

// Something that a view is shown with.
struct ViewParameter {
    template <class T>
    ViewParameter(T given) {
        if constexpr (std::is_enum_v<T>) name = NameOf(given);
        if constexpr (std::derived_from<T, Name>) name = given.Text();
        value = std::move(given);
    }
    // A text in quotes becomes a std::string, which is what views look for.
    ViewParameter(const char* text) : value(std::string(text)) {}

    std::any value;
    std::string_view name;  // of an enumeration's member or a Name: for reports, which don't know these types
};
using ViewParameters = std::vector<ViewParameter>;

// Moves a whole view when it comes and goes. A shared asset without a state of its own.
class UIViewLayerAnimation : public Asset {
public:
    static void Describe(auto& type) { type.template Extends<Asset>(); }
    virtual Routine AnimateIn(Handle<UIView>) { co_return; }
    virtual Routine AnimateOut(Handle<UIView>) { co_return; }
};

// Moves a part of a view when the view comes and goes. Placed anywhere below the view.
class UIViewAnimator : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    virtual Routine AnimateIn() = 0;
    virtual Routine AnimateOut() = 0;
    // If false, only the first animator of its class plays in a view.
    virtual bool SupportsMultiplePerView() const { return true; }
    // Whether it also plays on an object that isn't active.
    virtual bool PlaysWhileSwitchedOff() const { return false; }
};

// The root of every screen and dialog. The manager takes it from a pool, shows it on a layer of its own, and takes it
// back when it has closed. Its life comes as messages to every active component of its tree, in this order (a view
// overrides a function for each, other components name a handler in their description):
//
//   ViewWillAppear, ViewGotFocus, (animation) ViewDidAppear ... ViewWillDisappear, ViewLostFocus, (animation)
//   ViewDidDisappear
//
// ViewLoad comes before all of them and ViewUnload after, to the view alone.
class UIView : public Component {
public:
    static void Describe(Description<UIView>& type);
    UIView();

    // Closes the view. This is the only way to end it. The first result counts.
    void Close(std::any result = {});
    // The same as a handler of messages, for buttons that do nothing else: .Message("OnAccept", &UIView::CloseWith<1>)
    template <int result>
    void CloseWith() {
        Close(result);
    }
    bool IsClosing() const { return isClosing; }
    const std::any& ClosingResult() const { return closingResult; }
    const ViewParameters& Parameters() const { return parameters; }
    Event<> onClosed;
    Event<> onDestroyed;  // raised when something else destroys the view, while it is still whole

    // A parameter by its place: null when it is missing or of another type.
    template <class T>
    const T* Parameter(std::size_t index) const {
        return index < parameters.size() ? std::any_cast<T>(&parameters[index].value) : nullptr;
    }
    // A parameter without which the view can't be shown. Throws when it is missing.
    template <class T>
    const T& NeedParameter(std::size_t index) const {
        if (const T* parameter = Parameter<T>(index)) return *parameter;
        FailForLackOf(index);
    }

    UIElement& Element() const { return Owner().Need<UIElement>(); }
    vec2 OriginalSize() const { return originalSize; }
    // The view's size in its own units for a screen of this size.
    virtual vec2 CalculateViewSizeForScreen(vec2 screenSize) const;
    virtual bool ShowBackfillQuad() const { return blockOtherViews; }
    virtual bool MayBeInterrupted() const { return true; }  // by a window that nobody has asked for
    std::shared_ptr<UIViewLayerAnimation> GetViewLayerAnimation() const;

    // Both play all animators of the view side by side.
    virtual Routine AnimateIn();
    virtual Routine AnimateOut();

    Camera* ViewCamera() const;  // null while it isn't shown

    // A view that several others share, such as the coin bar: it comes to this one's layer as long as this one needs
    // it.
    template <class T>
    T* ObtainOverlay();
    template <class T>
    void ReleaseOverlay();

    // These are only called by the manager and its pools.
    void LoadedFromPool(ViewParameters parameters);
    void ReleasedToPool() { ViewUnload(); }

    // How its template wants it to be shown.
    bool useFixedWidth = false, fillToAspect = false;
    float maxAjustedWidth = 0;
    int poolingAmount = 0;  // how many instances are kept for reuse; with 0 they are made when needed
    // Unloads the template and its large pictures when the view has closed, unless something else shows them.
    bool isShownOnce = false;
    bool blockOtherViews = true, ignoreFocus = false;
    bool useDefaultViewAnimator = true;
    std::shared_ptr<UIViewLayerAnimation> overrideLayerAnimation;
    bool useBottomViewZone = false, ignoreSafeArea = false, ignoreVerticalSafeArea = false;
    Color backgroundColor = Color::clear;
    bool disableViewAnalytics = false;  // for views that show personal data

protected:
    void Created() override { originalSize = GetElementSize(Owner()); }

    virtual void ViewLoad(const ViewParameters&) {}
    virtual void ViewUnload() {}
    virtual void ViewWillAppear() {}
    virtual void ViewDidAppear() {}
    virtual void ViewWillDisappear() {}
    virtual void ViewDidDisappear() {}
    virtual void ViewGotFocus() {}
    virtual void ViewLostFocus() {}
    virtual void ScreenSizeChanged() {}

private:
    [[noreturn]] void FailForLackOf(std::size_t parameter) const;

    vec2 originalSize{0};
    bool isClosing = false;
    std::any closingResult;
    ViewParameters parameters;
};

extern template const TypeInfo& TypeOf<UIView>();

// A view, or a part of one, of a shared module that the game extends: the extension is a component on the same object,
// null when there is none.
template <class T>
class ExtensibleView : public UIView {
public:
    T* Extension() const { return Get<T>(); }
};
template <class T>
class ExtensibleVisual : public Component {
public:
    T* Extension() const { return Get<T>(); }
};
