#include "inventory/RewardView.h"

#include "inventory/HeldBars.h"
#include "presentation/CommonCurves.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/Dialogs.h"

// ---- In a frame

void RewardView::Describe(Description<RewardView>& type) {
    type.Extends<UIView>().Field("dialog", &RewardView::dialog).Field("rewardGrid", &RewardView::rewardGrid);
}

void RewardView::ViewLoad(const ViewParameters&) {
    if (const Input* given = Parameter<Input>(0)) input = *given;
    dialog->GetInstance<DialogFrame>()->SetTitle(input.title);
    rewardGrid->GetInstance<SagaRewardGrid>()->InitializeInRows(input.rewards);
}

void RewardView::ViewWillAppear() { bars = std::make_shared<HeldBars>(*this, input.rewards); }
void RewardView::ViewWillDisappear() {
    fiber->Terminate();
    bars.reset();
}

Routine RewardView::Animate() {
    SagaRewardGrid& grid = *rewardGrid->GetInstance<SagaRewardGrid>();
    co_yield FiberHelper::RunParallel({grid.Animate(true, true), HideFrame(&grid)});
    Close(0);
}

// Hides the frame when the last reward has left the grid.
Routine RewardView::HideFrame(Handle<SagaRewardGrid> grid) {
    while (grid && grid->IsAnyShown()) co_yield NextFrame{};
    co_yield FiberAnimation::ScaleTransform(&dialog->Owner(), vec3(1), vec3(0), CommonCurves::Instance().easeInOut,
                                            0.3f);
}

// ---- Without one

void GenericRewardGridView::Describe(Description<GenericRewardGridView>& type) {
    type.Extends<UIView>().Field("rewardGrid", &GenericRewardGridView::rewardGrid);
}

void GenericRewardGridView::ViewLoad(const ViewParameters&) {
    if (const auto* given = Parameter<std::vector<ItemAmount>>(0)) rewards = *given;
    rewardGrid->InitializeInRows(rewards);
}

void GenericRewardGridView::ViewWillAppear() { bars = std::make_shared<HeldBars>(*this, rewards); }
void GenericRewardGridView::ViewWillDisappear() {
    fiber->Terminate();
    bars.reset();
}

Routine GenericRewardGridView::ShowRewards() {
    if (!rewards.empty()) co_yield rewardGrid->Animate(true, true);
    Close(0);
}
