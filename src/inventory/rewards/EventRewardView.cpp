#include "inventory/EventRewardView.h"

#include "engine/assets/Resources.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"
#include "ui/AnimatedButton.h"
#include "ui/HeldInput.h"

void EventRewardView::Describe(Description<EventRewardView>& type) {
    type.Extends<UIView>()
        .Field("dialog", &EventRewardView::dialog)
        .Field("chest", &EventRewardView::chest)
        .Field("rewardGrid", &EventRewardView::rewardGrid)
        .Field("chestOpenAnimationDelay", &EventRewardView::chestOpenAnimationDelay)
        .Message("ClaimClicked", &EventRewardView::ClaimClicked);
}

UIViewState EventRewardView::Show(const std::string& path, std::vector<ItemAmount> rewards) {
    return UIViewManager::Instance().ShowViewInstance(Resources::Clone(path).Need<UIView>(), {std::move(rewards)});
}

void EventRewardView::ViewLoad(const ViewParameters&) {
    if (const auto* given = Parameter<std::vector<ItemAmount>>(0)) rewards = *given;
    rewardGrid->InitializeInRows(rewards);
    rewardGrid->Owner().SetActive(!chest);
    if (chest && dialog) SoundDatabase::Instance().rewardChestAnticipate.Play();
    if (chest && !dialog) SoundDatabase::Instance().rewardChestOpen.Play();
}

void EventRewardView::ViewDidAppear() {
    if (!dialog) fiber->Start(Open());
}

void EventRewardView::ViewWillDisappear() {
    fiber->Terminate();
    bars.reset();
}

void EventRewardView::ClaimClicked() {
    if (!std::exchange(isClaimed, true)) fiber->Start(Open());
}

Routine EventRewardView::Open() {
    const HeldInput held;
    if (dialog) {
        auto& claim = *dialog->GetInstance()->GetInTree<ButtonWithTitle>();
        claim.SetDisabled(true);
        claim.SetBackground("button-grey");
        SoundDatabase::Instance().rewardChestOpen.Play();
    }
    if (chest) {
        chest->PlayAnimation(0, "open", false);
        chest->AddAnimationInQueue(0, "open cycle", true);
    }
    co_yield FiberHelper::Wait(chestOpenAnimationDelay);
    std::vector<Routine> flight{rewardGrid->Animate(false, true)};
    SceneObject& presents = rewardGrid->Owner();
    if (!presents.IsActiveSelf())  // they come out of the chest
        flight.push_back(
            FiberAnimation::ScaleTransform(&presents, vec3(0), vec3(1), Curve::EaseInOut(0, 0, 1, 1), 0.2f));
    presents.SetActive(true);
    co_yield FiberHelper::RunParallel(std::move(flight));
    Close(1);
}
