#include "shop/views/DeferredPurchaseView.h"

#include "base/Lists.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/UISetup.h"

void DeferredPurchaseView::Describe(Description<DeferredPurchaseView>& type) {
    type.Extends<UIView>()
        .Field("title", &DeferredPurchaseView::title)
        .Field("rewardGrid", &DeferredPurchaseView::rewardGrid)
        .Field("chest", &DeferredPurchaseView::chest)
        .Message("OkButton", &DeferredPurchaseView::OkButton);
}

void DeferredPurchaseView::ViewLoad(const ViewParameters&) {
    const auto* purchase = Parameter<InAppPurchase::CompletedDeferredPurchase>(0);
    if (!purchase) return;  // somebody looks at the template
    UISetup::Get().purchaseSuccessful.Play();
    title->SetText(L::Get(purchase->Title));
    rewardGrid->GetInstance<SagaRewardGrid>()->InitializeInRows(purchase->RewardsGiven);
    chest->SetActive(purchase->RewardsGiven.empty());
    if (const auto* given = Parameter<std::vector<ItemAmount>>(1)) later = *given;
}

void DeferredPurchaseView::ViewWillAppear() {
    const auto* purchase = Parameter<InAppPurchase::CompletedDeferredPurchase>(0);
    if (!purchase) return;
    std::vector<ItemAmount> unseen = purchase->RewardsGiven;
    AppendTo(unseen, later);
    bars = HeldBars(*this, unseen);
}

void DeferredPurchaseView::OkButton() {
    if (!std::exchange(isOkClicked, true)) FiberCtrl::Pool().Run(AnimateRewards(), true);
}

Routine DeferredPurchaseView::AnimateRewards() {
    if (!chest->IsActiveSelf()) co_yield rewardGrid->GetInstance<SagaRewardGrid>()->Animate(false, true, later);
    Close(0);
}
