#include "inventory/BoosterUnlocked.h"

#include "base/Lists.h"
#include "inventory/InventoryManager.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "ui/UIViewManager.h"

// ---- The rule

int BoosterUnlockedPopup::AmountOf(InventoryItem booster) const {
    return configuration->GetConfig<BoosterConfig>()->GetUnlockAmount(booster);
}

void BoosterUnlockedPopup::TryShowPopup(int, MapPopupFlow& flow) {
    for (const InventoryItem& booster : boosters->GetBoostersToPresent()) {
        if (AmountOf(booster) > 0) flow.AddPopup(ShowPopup(booster));
    }
}

Routine BoosterUnlockedPopup::ShowPopup(InventoryItem booster) {
    const int amount = AmountOf(booster);
    // Another device may have presented the booster meanwhile.
    if (amount < 1 || !Contains(boosters->GetBoostersToPresent(), booster)) co_return;
    boosters->MarkBoosterToGetAttention(booster, true);
    if (!inventory->AddPresent("booster/" + booster.Text(), {{booster, amount}}, "booster unlocked")) co_return;
    const auto isCompleted = std::make_shared<bool>(false);
    UIViewManager::Instance().ShowView<BoosterUnlockedView>(BoosterUnlockedView::BoosterUnlockedViewParameters{
        booster, {{booster, amount}}, [isCompleted] { *isCompleted = true; }});
    while (!*isCompleted) co_yield NextFrame{};
}

// ---- The view

void BoosterUnlockedView::Describe(Description<BoosterUnlockedView>& type) {
    type.Extends<UIView>()
        .Field("celebrationState", &BoosterUnlockedView::celebrationState)
        .Field("rewardGrid", &BoosterUnlockedView::rewardGrid)
        .Field("title", &BoosterUnlockedView::title)
        .Field("description", &BoosterUnlockedView::description)
        .Field("icon", &BoosterUnlockedView::icon)
        .Message("ContinueClicked", &BoosterUnlockedView::ContinueClicked);
}

void BoosterUnlockedView::ViewLoad(const ViewParameters&) {
    celebrationState->SetActive(false);
    const auto* given = Parameter<BoosterUnlockedViewParameters>(0);
    if (!given) return;
    parameters = *given;
    const auto booster = InventoryManager::Instance().GetMetaData(parameters.itemUnlocked);
    title->SetText(L::Get(booster->title) + "!");
    description->SetText(L::Get(booster->description));
    booster->ConfigureSprite(*icon);
    rewardGrid->GetInstance<SagaRewardGrid>()->Initialize(parameters.rewards, true);
}

void BoosterUnlockedView::ContinueClicked() {
    if (std::exchange(continueIsClicked, true)) return;
    // The rewards fly on the pool, because this view may close meanwhile.
    FiberCtrl::Pool().Run(
        FlyRewards(rewardGrid->GetInstance<SagaRewardGrid>(), std::exchange(parameters.Completed, {})), true);
    Close(0);
}

Routine BoosterUnlockedView::FlyRewards(Handle<SagaRewardGrid> grid, Callback completed) {
    co_yield OnExit{[completed] {
        if (completed) completed();
    }};
    co_yield grid->Animate(true, true);
}

void BoosterUnlockedView::Complete() {
    if (const Callback completed = std::exchange(parameters.Completed, {})) completed();
}
