#pragma once

#include "engine/scene/Component.h"
#include "runtime/Routine.h"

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
    bool disableOtherBackfillQuads = false;  // switches off the darkening of the other views too
};

// On the root of a view: those below wait that long before they come back.
class ViewStackDelayNextAnimateIn final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Field("delayDuration", &ViewStackDelayNextAnimateIn::delayDuration);
    }
    float delayDuration = 0;
};
