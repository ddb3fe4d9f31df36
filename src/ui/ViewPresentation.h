// Screens for modules that know nothing of the view manager: what they need to show a view of theirs, and no more.
#pragma once

#include "base/Event.h"
#include "runtime/Routine.h"
#include "ui/UIView.h"

class IViewPresentation {
public:
    virtual ~IViewPresentation() = default;
    // The view must not belong to a pool: it is destroyed when it has closed.
    virtual void ShowView(UIView& view) = 0;
    virtual void CloseAndDestroyView(UIView& view) = 0;
    virtual Routine WaitForAnimatingViews() = 0;
};

class IViewLayerQuery {
public:
    virtual ~IViewLayerQuery() = default;
    virtual UIView* TopView() const = 0;
};

// A view that is shown reports both events before its animation; one that is hidden reports one before and one after
// it.
class IViewPresentationEvents {
public:
    virtual ~IViewPresentationEvents() = default;
    virtual Event<UIView&>& ViewWillShow() = 0;
    virtual Event<UIView&>& ViewDidShow() = 0;
    virtual Event<UIView&>& ViewWillHide() = 0;
    virtual Event<UIView&>& ViewDidHide() = 0;
};
