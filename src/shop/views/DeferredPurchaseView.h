#pragma once

#include "inventory/HeldBars.h"
#include "inventory/SagaRewardGrid.h"
#include "shop/DeferredPurchases.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

// Tells of a purchase that was settled while nobody waited for it: shown with a CompletedDeferredPurchase, and with
// what the player hears of after this one. All of that is his already; the rewards fly to where he keeps them, and it
// closes with 0.
class DeferredPurchaseView final : public UIView {
public:
    static void Describe(Description<DeferredPurchaseView>& type);

protected:
    void ViewLoad(const ViewParameters&) override;
    void ViewWillAppear() override;
    void ViewWillDisappear() override { bars = {}; }

private:
    void OkButton();
    Routine AnimateRewards();

    Handle<UILabel> title;
    Handle<UIInstantiator> rewardGrid;
    Handle<SceneObject> chest;  // shown in place of rewards when these were given elsewhere
    std::vector<ItemAmount> later;
    HeldBars bars;
    bool isOkClicked = false;
};
