#include "ui/views/ViewAnimationAtStackChange.h"

#include "engine/app/Time.h"
#include "runtime/FiberHelper.h"
#include "ui/ViewStackAnimation.h"
#include "ui/views/RunAnimators.h"

void ViewStackAnimationTrigger::Describe(Description<ViewStackAnimationTrigger>& type) {
    type.Extends<Component>()
        .Field("ignoreOtherTriggers", &ViewStackAnimationTrigger::ignoreOtherTriggers)
        .Field("disableOtherBackfillQuads", &ViewStackAnimationTrigger::disableOtherBackfillQuads);
}

void ViewAnimationAtStackChange::Created() {
    stack = Get<UIViewManager>();
    stack->onViewStackPush.SubscribeForever([this](UIView& view) { OnViewStackPush(view); });
    stack->onViewStackPop.SubscribeForever([this](UIView& view) { OnViewStackPop(view); });
}

std::vector<UIView*> ViewAnimationAtStackChange::FindCovered(int top) const {
    std::vector<UIView*> found;
    for (int i = top; i >= 0; --i) {
        UIView* view = stack->GetAtIndex(i);
        if (!view || view->IsClosing()) continue;
        const auto* trigger = view->Get<ViewStackAnimationTrigger>();
        if (trigger && trigger->ignoreOtherTriggers) break;
        found.push_back(view);
        if (trigger) break;
    }
    return found;
}

void ViewAnimationAtStackChange::OnViewStackPush(UIView& view) {
    views[&view];
    const auto* trigger = view.Get<ViewStackAnimationTrigger>();
    if (!trigger) return;
    for (UIView* below : FindCovered(stack->StackCount() - 2)) {
        Covered& covered = views[below];
        covered.fiber->Start(AnimateOut(below, &covered, trigger->disableOtherBackfillQuads));
    }
}

void ViewAnimationAtStackChange::OnViewStackPop(UIView& view) {
    if (const auto found = views.find(&view); found != views.end()) {
        found->second.fiber->Terminate();
        views.erase(found);
    }
    if (const auto* delay = view.Get<ViewStackDelayNextAnimateIn>()) {
        animateInDelay = delay->delayDuration;
        delaySetAt = Time::Now();
    }
    const auto* trigger = view.Get<ViewStackAnimationTrigger>();
    if (!trigger) return;
    for (UIView* below : FindCovered(stack->StackCount() - 1)) {
        Covered& covered = views[below];
        covered.fiber->Start(AnimateIn(below, &covered, trigger->disableOtherBackfillQuads));
    }
}

void ViewAnimationAtStackChange::ToggleBackfill(UIView& view, bool isOn) const {
    UIViewLayer* layer = stack->GetViewLayerWithView(view);
    if (layer && view.ShowBackfillQuad()) layer->ToggleBackFill(isOn);
}

Routine ViewAnimationAtStackChange::AnimateOut(Handle<UIView> view, Covered* covered, bool disableBackfill) {
    if (covered->state == ViewState::Hidden || covered->state == ViewState::AnimatingOut) co_return;
    covered->state = ViewState::AnimatingOut;
    co_yield RunAnimators<IViewAnimateAtStackChange>(&view->Owner(), &IViewAnimateAtStackChange::AnimateOut);
    covered->state = ViewState::Hidden;
    if (disableBackfill) ToggleBackfill(*view, false);
}

// While the delay is in force, a view waits for all of it, from the moment at which it could come back.
Routine ViewAnimationAtStackChange::AnimateIn(Handle<UIView> view, Covered* covered, bool enableBackfill) {
    if (enableBackfill) ToggleBackfill(*view, true);
    if (Time::Now() > delaySetAt + animateInDelay) animateInDelay = 0;
    co_yield FiberHelper::Wait(animateInDelay);
    if (covered->state == ViewState::Visible || covered->state == ViewState::AnimatingIn) co_return;
    covered->closed = view->onClosed.Subscribe([fiber = covered->fiber] { fiber->Terminate(); });
    covered->state = ViewState::AnimatingIn;
    co_yield RunAnimators<IViewAnimateAtStackChange>(&view->Owner(), &IViewAnimateAtStackChange::AnimateIn);
    covered->state = ViewState::Visible;
}
