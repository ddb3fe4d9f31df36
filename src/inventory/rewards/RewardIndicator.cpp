#include "inventory/rewards/RewardIndicator.h"

#include "engine/input/Input.h"
#include "runtime/FiberAnimation.h"

namespace {

constexpr vec3 closed(0.01f), open(1);

}  // namespace

void RewardIndicatorBase::Describe(Description<RewardIndicatorBase>& type) {
    type.Extends<Component>()
        .Field("tooltipPivot", &RewardIndicatorBase::tooltipPivot)
        .Field("tooltipCurve", &RewardIndicatorBase::tooltipCurve)
        .Field("tooltipTime", &RewardIndicatorBase::tooltipTime)
        .Message("OnClicked", &RewardIndicatorBase::OnClicked);
}

void RewardIndicatorBase::OnClicked() {
    if (fiber.IsTerminated() && !isOpen) fiber.Start(ShowTooltip());
}

// Any press closes the window, but only once it has its full size. So the press that opens it doesn't close it again.
void RewardIndicatorBase::Update() {
    if (fiber.IsTerminated() && isOpen && Input::AnythingWentDown()) fiber.Start(HideTooltip());
    fiber.Step();
}

void RewardIndicatorBase::Disabled() {
    fiber.Terminate();
    isOpen = false;
    if (tooltipPivot) tooltipPivot->SetActive(false);
}

Routine RewardIndicatorBase::ShowTooltip() {
    OnTooltipShown();
    tooltipPivot->SetActive(true);
    co_yield FiberAnimation::ScaleTransform(tooltipPivot, closed, open, tooltipCurve, tooltipTime);
    isOpen = true;
}

Routine RewardIndicatorBase::HideTooltip() {
    co_yield FiberAnimation::ScaleTransform(tooltipPivot, open, closed, tooltipCurve, tooltipTime);
    tooltipPivot->SetActive(false);
    isOpen = false;
}
