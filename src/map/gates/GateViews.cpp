#include "map/gates/GateViews.h"

#include <algorithm>

#include "accounts/AskFriends.h"
#include "analytics/GameAnalytics.h"
#include "boot/FlowStack.h"
#include "boot/ManagerRepository.h"
#include "inventory/SagaRewardGrid.h"
#include "levelplay/flow/ICorePlayFlow.h"
#include "map/GateManager.h"
#include "map/gates/GateFlow.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "shop/ButtonPurchase.h"
#include "ui/Dialogs.h"

// ---- An open gate

void GateRewardView::Describe(Description<GateRewardView>& type) {
    type.Extends<UIView>()
        .Field("scene", &GateRewardView::scene)
        .Field("rewardGrid", &GateRewardView::rewardGrid)
        .Field("claimButton", &GateRewardView::claimButton)
        .Field("appear", &GateRewardView::appear)
        .Message("ClaimReward", &GateRewardView::ClaimReward);
}

void GateRewardView::ViewLoad(const ViewParameters&) {
    auto* gate = scene->GetInstance<GateScene>();
    if (ManagerRepository::Get<GateManager>()->PlayerOnGate())
        gate->Wrap();
    else
        gate->Keyholes().Refresh(3);  // keys or coins have opened it
    appear->Sample(0);
}

Routine GateRewardView::Open() {
    SoundDatabase::Instance().rewardChestOpen.Play();
    co_yield scene->GetInstance<GateScene>()->Open();
    appear->Play();
}

void GateRewardView::ViewDidAppear() {
    ManagerRepository::Get<AnalyticsContext>()->SetMasterContext(MasterContext::Gate);
    const auto gates = ManagerRepository::Get<GateManager>();
    gates->UnlockGate();
    if (const auto rewards = gates->TakeNewRewards(); !rewards.empty())
        rewardGrid->GetInstance<SagaRewardGrid>()->InitializeInRows(rewards);
    fiber->Start(Open());
}

void GateRewardView::ClaimReward() {
    if (!claimButton->IsActiveSelf()) return;
    appear->Stop();
    claimButton->SetActive(false);
    fiber->Start(FlyRewards());
}

Routine GateRewardView::FlyRewards() {
    auto* grid = rewardGrid->GetInstance<SagaRewardGrid>();
    if (!grid->Slots().empty()) co_yield grid->Animate(true, true);
    ManagerRepository::Get<AnalyticsContext>()->SetMasterContext(MasterContext::Main);
    Close(0);
}

void GateUnlockedView::Describe(Description<GateUnlockedView>& type) { type.Extends<GateRewardView>(); }

// ---- A closed one

void SagaGateView::Describe(Description<SagaGateView>& type) {
    type.Extends<UIView>()
        .Field("scene", &SagaGateView::scene)
        .Field("buyButton", &SagaGateView::buyButton)
        .Field("description", &SagaGateView::description)
        .Field("cooldownCounter", &SagaGateView::cooldownCounter)
        .Field("playButton", &SagaGateView::playButton)
        .Field("playCooldownButton", &SagaGateView::playCooldownButton)
        .Field("hideUntilAnimated", &SagaGateView::hideUntilAnimated)
        .Field("facebookButton", &SagaGateView::facebookButton);
    type.Message("PlayButton", &SagaGateView::PlayButton)
        .Message("FBButton", &SagaGateView::FBButton)
        .Message("QuestCooldownButton", &SagaGateView::QuestCooldownButton)
        .Message("DismissButton", &SagaGateView::DismissButton);
}

Routine SagaGateView::ShowWithReward() {
    UIViewManager& views = UIViewManager::Instance();
    co_yield views.ShowView<SagaGateView>().WaitForClose();
    while (views.FindView<GateUnlockedView>()) co_yield NextFrame{};
}

// The reward covers this view before it goes. Otherwise the map would be seen between them, with the gate open already.
Routine SagaGateView::LeadOn() {
    UIViewManager& views = UIViewManager::Instance();
    views.ShowView<GateUnlockedView>();
    while (views.AnyViewsAnimating()) co_yield NextFrame{};
    Finish(Result::CloseWithProgression);
}

void SagaGateView::ViewLoad(const ViewParameters&) {
    gates = ManagerRepository::Get<GateManager>();
    if (!AskFriends::IsAvailable()) {  // without friends, the button that costs coins stands alone in its row
        facebookButton->SetActive(false);
        buyButton->Owner().SetLocalPosition(buyButton->Owner().LocalPosition() * vec3(0, 1, 1));
    }
    for (const auto& object : hideUntilAnimated) object->SetActive(!gates->HasPendingKey);
    if (!gates->HasPendingKey && gates->CurrentGateComplete()) gates->ResetGateState();
    UpdateUI(gates->CurrentGateKeys() - gates->HasPendingKey);
    // The shop opens the gate as soon as the player has paid, even if this view has closed.
    buyButton->GetInstance<ButtonPurchase>()->SetByShopItemIdentifier(
        ShopItemIdentifier::UnlockGate,
        [self = Handle<SagaGateView>(this)] {
            if (!self) return;
            self->bars = HeldBars(*self, self->gates->NewRewards());
            self->fiber->Start(self->LeadOn());
        },
        [gates = gates] { return !gates->PlayerOnGate(); });
}

void SagaGateView::ViewWillAppear() {
    if (gates->CurrentGateComplete()) bars = HeldBars(*this, gates->NewRewards());
}

void SagaGateView::FBButton() { FiberCtrl::Pool().Run(AskFriends::Open(AskFriends::Purpose::Key, true)); }

void SagaGateView::UpdateUI(int keys) {
    scene->GetInstance<GateScene>()->Keyholes().Refresh(keys);
    description->SetText(L::Get(keys == 0   ? "Collect 3 keys to unlock the gate"
                                : keys == 1 ? "Collect 2 more keys to unlock the gate"
                                : keys == 2 ? "Only 1 more key to unlock the gate"
                                            : "Congratulations! You unlocked the gate!"));
    canPlay = gates->PlayerOnGate() && gates->CurrentGateLevel().IsValid();
}

void SagaGateView::ViewDidAppear() {
    ManagerRepository::Get<AnalyticsContext>()->SetMasterContext(MasterContext::Gate);
    if (std::exchange(gates->HasPendingKey, false)) fiber->Start(AnimateKey());
}

Routine SagaGateView::AnimateKey() {
    const int keys = std::clamp(gates->CurrentGateKeys(), 1, 3);
    co_yield scene->GetInstance<GateScene>()->Keyholes().Insert(keys - 1);
    UpdateUI(keys);
    if (keys < 3) {
        for (const auto& object : hideUntilAnimated) object->SetActive(true);
        co_yield FiberAnimation::Animate(0.2f, [objects = hideUntilAnimated](float size) {
            for (const auto& object : objects) object->SetLocalScale(size);
        });
    } else {
        co_yield FiberHelper::Wait(0.8f);
        co_yield LeadOn();
    }
}

void SagaGateView::Update() {
    if (!gates) return;
    const bool isReady = gates->SecondsUntilNextPlay() < 1;
    playButton->SetActive(canPlay && isReady);
    playCooldownButton->SetActive(canPlay && !isReady);
    if (!isReady) cooldownCounter->SetText(gates->GetFormattedTimeUntilNextPlay());
}

void SagaGateView::PlayButton() {
    Finish(Result::PlayLevel);
    ManagerRepository::Get<IFlowStack>()->Push(
        std::make_shared<GateLevelFlow>(gates, ManagerRepository::Get<IPlayFlowFactory>()));
}

void SagaGateView::QuestCooldownButton() {
    DialogViewProvider().ShowMessageBox(L::Get("The bees are out buzzing"),
                                        L::Get("The bees are out buzzing. Try again when they get back."), L::Get("OK"),
                                        {});
}

void SagaGateView::DismissButton() {
    if (!fiber->IsTerminated()) return;
    ManagerRepository::Get<AnalyticsContext>()->SetMasterContext(MasterContext::Main);
    Finish(Result::Dismiss);
}
