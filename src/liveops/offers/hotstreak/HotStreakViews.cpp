#include "liveops/offers/hotstreak/HotStreakViews.h"

#include "boot/ManagerRepository.h"
#include "platform/L.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"

namespace {

std::string TimeText(int secondsLeft) { return L::FormatSecondsAsColumnSeparated(secondsLeft, L::Get("Ended")); }

}  // namespace

// ---- A tier

void HotStreakTierCard::Describe(Description<HotStreakTierCard>& type) {
    type.Extends<Component>()
        .Field("number", &HotStreakTierCard::number)
        .Field("rewardGrid", &HotStreakTierCard::rewardGrid)
        .Field("ahead", &HotStreakTierCard::ahead)
        .Field("current", &HotStreakTierCard::current)
        .Field("passed", &HotStreakTierCard::passed);
}

void HotStreakTierCard::Show(int wins, const std::vector<ItemAmount>& bonuses, State state) {
    number->SetText(std::to_string(wins));
    rewardGrid->Clear();
    rewardGrid->Initialize(bonuses, true);
    ahead->SetActive(state == State::Ahead);
    current->SetActive(state == State::Current);
    passed->SetActive(state == State::Passed);
    if (state != State::Current) return;
    for (const SagaRewardGrid::Slot& slot : rewardGrid->Slots()) slot.object->Owner().SetLocalScale(0);  // they pop up
}

Routine HotStreakTierCard::AnimateRewards(Curve curve) {
    std::vector<Routine> all;
    for (const SagaRewardGrid::Slot& slot : rewardGrid->Slots())
        all.push_back(FiberAnimation::ScaleTransform(&slot.object->Owner(), vec3(0), vec3(1), curve, 1));
    return FiberHelper::RunParallel(std::move(all));
}

// ---- The view

void HotStreakProgressView::Describe(Description<HotStreakProgressView>& type) {
    type.Extends<UIView>()
        .Field("timerLabel", &HotStreakProgressView::timerLabel)
        .Field("progressBar", &HotStreakProgressView::progressBar)
        .Field("tiers", &HotStreakProgressView::tiers)
        .Field("curve", &HotStreakProgressView::curve)
        .Message("Dismiss", &UIView::CloseWith<0>);
}

void HotStreakProgressView::ViewLoad(const ViewParameters&) {
    const Input* input = Parameter<Input>(0);
    if (!input) return;
    updateFiber->Start(UpdateTimer(*input));
    const HotStreakStanding& standing = input->standing;
    progressBar->SetFillAmount(standing.CalculateProgressAsPercentage());
    currentTier = nullptr;
    for (std::size_t i = 0; i < tiers.size(); ++i) {
        const bool isThere = i < standing.tiers.size();
        tiers[i]->Owner().SetActive(isThere);
        if (!isThere) continue;
        using enum HotStreakTierCard::State;
        const int ahead = static_cast<int>(i) - standing.CurrentTierIndex();
        auto* card = tiers[i]->GetInstance<HotStreakTierCard>();
        card->Show(standing.tiers[i].RequiredWins, standing.tiers[i].Bonuses,
                   ahead > 0    ? Ahead
                   : ahead == 0 ? Current
                                : Passed);
        if (ahead == 0) currentTier = card;
    }
}

Routine HotStreakProgressView::UpdateTimer(Input input) {
    while (true) {
        timerLabel->SetText(TimeText(input.secondsLeft()));
        co_yield FiberHelper::Wait(1);
    }
}

void HotStreakProgressView::ViewDidAppear() {
    if (currentTier) animationFiber->Start(currentTier->AnimateRewards(curve));
}
void HotStreakProgressView::ViewDidDisappear() {
    updateFiber->Terminate();
    animationFiber->Terminate();
}

// ---- The button

void HotStreakMapButton::Describe(Description<HotStreakMapButton>& type) {
    type.Extends<SideMapButton>()
        .Field("timerLabel", &HotStreakMapButton::timerLabel)
        .Field("tierPivots", &HotStreakMapButton::tierPivots)
        .Message("HotStreakButtonClicked", &HotStreakMapButton::HotStreakButtonClicked);
}

bool HotStreakMapButton::VisibilityChecker(const std::any&) {
    const auto streak = ManagerRepository::Find<HotStreakManager>();
    return streak && streak->IsHotStreakActive();
}

void HotStreakMapButton::Setup() {
    const auto streak = ManagerRepository::Find<HotStreakManager>();
    const int tier = streak ? std::max(0, streak->Standing().CurrentTierIndex()) : 0;
    for (int i = 0; i < static_cast<int>(tierPivots.size()); ++i) tierPivots[i]->SetActive(i == tier);
}

void HotStreakMapButton::UpdateOncePerSecond() {
    if (VisibilityChecker({})) timerLabel->SetText(TimeText(ManagerRepository::Get<HotStreakManager>()->SecondsLeft()));
}

void HotStreakMapButton::HotStreakButtonClicked() {
    if (VisibilityChecker({}))
        FiberCtrl::Pool().Run(ManagerRepository::Get<HotStreakManager>()->ShowProgressViewAndWait());
}
