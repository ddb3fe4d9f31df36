#pragma once

#include <map>
#include <memory>
#include <vector>

#include "runtime/Fiber.h"
#include "ui/UIViewManager.h"

// A part of a view that steps aside while another view covers it. Placed anywhere below the view.
class IViewAnimateAtStackChange {
public:
    virtual ~IViewAnimateAtStackChange() = default;
    virtual Routine AnimateIn() = 0;
    virtual Routine AnimateOut() = 0;
    virtual bool SupportsMultiplePerView() const { return true; }
    virtual bool PlaysWhileSwitchedOff() const { return false; }
};

// On the root of a view: when it is pushed, the views below it step aside, down to the next one that has a trigger of
// its own.
class ViewStackAnimationTrigger final : public Component {
public:
    static void Describe(Description<ViewStackAnimationTrigger>& type);
    bool ignoreOtherTriggers = false;        // this view stays as it is, and so do those below
    bool disableOtherBackfillQuads = false;  // their darkening goes too
};

// On the root of a view: those below wait that long before they come back.
class ViewStackDelayNextAnimateIn final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Field("delayDuration", &ViewStackDelayNextAnimateIn::delayDuration);
    }
    float delayDuration = 0;
};

// Watches the stack and moves what is marked with the components above.
class ViewAnimationAtStackChange {
public:
    explicit ViewAnimationAtStackChange(UIViewManager& stack);

private:
    enum class ViewState { Visible, Hidden, AnimatingOut, AnimatingIn };
    struct Covered {
        std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
        ViewState state = ViewState::Visible;
        Subscription closed;
    };

    void OnViewStackPush(UIView& view);
    void OnViewStackPop(UIView& view);
    // The views below a place that take part.
    std::vector<UIView*> FindCovered(int top) const;
    Routine AnimateOut(Handle<UIView> view, Covered* covered, bool disableBackfill);
    Routine AnimateIn(Handle<UIView> view, Covered* covered, bool enableBackfill);
    void ToggleBackfill(UIView& view, bool isOn) const;

    UIViewManager& stack;
    std::map<const UIView*, Covered> views;
    float animateInDelay = 0, delaySetAt = 0;
};
