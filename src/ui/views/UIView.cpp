#include "ui/UIView.h"

#include <algorithm>

#include "base/Errors.h"
#include "engine/scene/SourceLine.h"
#include "ui/UIProjectSettings.h"
#include "ui/UIViewLayer.h"
#include "ui/views/RunAnimators.h"

template const TypeInfo& TypeOf<UIView>();

void UIView::Describe(Description<UIView>& type) {
    type.Extends<Component>()
        .Field("useFixedWidth", &UIView::useFixedWidth)
        .Field("fillToAspect", &UIView::fillToAspect)
        .Field("maxAjustedWidth", &UIView::maxAjustedWidth)
        .Field("poolingAmount", &UIView::poolingAmount)
        .Field("isShownOnce", &UIView::isShownOnce)
        .Field("blockOtherViews", &UIView::blockOtherViews)
        .Field("ignoreFocus", &UIView::ignoreFocus)
        .Field("useDefaultViewAnimator", &UIView::useDefaultViewAnimator)
        .Field("overrideLayerAnimation", &UIView::overrideLayerAnimation)
        .Field("useBottomViewZone", &UIView::useBottomViewZone)
        .Field("ignoreSafeArea", &UIView::ignoreSafeArea)
        .Field("ignoreVerticalSafeArea", &UIView::ignoreVerticalSafeArea)
        .Field("backgroundColor", &UIView::backgroundColor)
        .Field("disableViewAnalytics", &UIView::disableViewAnalytics)
        .Message("ViewWillAppear", &UIView::ViewWillAppear)
        .Message("ViewDidAppear", &UIView::ViewDidAppear)
        .Message("ViewWillDisappear", &UIView::ViewWillDisappear)
        .Message("ViewDidDisappear", &UIView::ViewDidDisappear)
        .Message("ViewGotFocus", &UIView::ViewGotFocus)
        .Message("ViewLostFocus", &UIView::ViewLostFocus)
        .Message("ScreenSizeChanged", &UIView::ScreenSizeChanged)
        .Message("CloseClicked", &UIView::CloseWith<0>);  // the view's cross; views may handle it themselves
}

UIView::UIView() {
    AtEnd([this] { onDestroyed.Raise(); });
}

void UIView::Close(std::any result) {
    if (closingResult.has_value()) return;
    closingResult = std::move(result);
    if (!std::exchange(isClosing, true)) onClosed.Raise();
}

void UIView::LoadedFromPool(ViewParameters given) {
    parameters = std::move(given);
    closingResult.reset();
    isClosing = false;
    try {
        ViewLoad(parameters);
    } catch (...) {
        PassOnErrorOf(*this, "ViewLoad");
    }
}

void UIView::FailForLackOf(std::size_t parameter) const {
    Fail("'{}' can't be shown by itself: parameter {} is missing", Owner().Name(), parameter);
}

std::shared_ptr<UIViewLayerAnimation> UIView::GetViewLayerAnimation() const {
    if (!useDefaultViewAnimator) return overrideLayerAnimation;
    const auto settings = UIProjectSettings::Get();
    return settings ? settings->defaultLayerAnimation : nullptr;
}

Routine UIView::AnimateIn() { return RunAnimators<UIViewAnimator>(&Owner(), &UIViewAnimator::AnimateIn); }
Routine UIView::AnimateOut() { return RunAnimators<UIViewAnimator>(&Owner(), &UIViewAnimator::AnimateOut); }

Camera* UIView::ViewCamera() const {
    const auto* layer = Owner().GetAbove<UIViewLayer>();
    return layer ? &layer->ViewCamera() : nullptr;
}

vec2 UIView::CalculateViewSizeForScreen(vec2 screen) const {
    const vec2 design = originalSize;
    if (screen.x <= 0 || screen.y <= 0 || design.x <= 0 || design.y <= 0) return design;
    const float aspect = screen.x / screen.y, own = design.x / design.y;
    if (fillToAspect) return aspect <= own ? vec2(aspect * design.y, design.y) : vec2(design.x, design.x / aspect);
    if (useFixedWidth || own >= aspect) return {design.x, design.x / aspect};
    const float width = aspect * design.y;
    if (maxAjustedWidth <= 0) return {width, design.y};
    return {std::min(width, maxAjustedWidth), std::min(width, maxAjustedWidth) / aspect};
}
