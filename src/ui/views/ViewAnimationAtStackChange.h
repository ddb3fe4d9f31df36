#pragma once

#include <map>
#include <memory>
#include <vector>

#include "runtime/Fiber.h"
#include "ui/UIViewManager.h"

// Watches the stack of views, and moves what their templates have marked for it.
class ViewAnimationAtStackChange final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Created() override;

private:
    enum class ViewState { Visible, Hidden, AnimatingOut, AnimatingIn };
    struct Covered {
        std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
        ViewState state = ViewState::Visible;
        Subscription closed;
    };

    void OnViewStackPush(UIView& view);
    void OnViewStackPop(UIView& view);
    // Returns the views below this place of the stack that take part in the animation.
    std::vector<UIView*> FindCovered(int top) const;
    Routine AnimateOut(Handle<UIView> view, Covered* covered, bool disableBackfill);
    Routine AnimateIn(Handle<UIView> view, Covered* covered, bool enableBackfill);
    void ToggleBackfill(UIView& view, bool isOn) const;

    Handle<UIViewManager> stack;
    std::map<const UIView*, Covered> views;
    float animateInDelay = 0;
    double delaySetAt = 0;
};
