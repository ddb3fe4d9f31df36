// The screens of the reward flows.
#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/RewardFlows.h"
#include "inventory/SagaRewardGrid.h"

// Shows the items of a transaction, lets them fly to their counters, and closes with 0.
class RewardItemsView final : public UIView {
public:
    static void Describe(Description<RewardItemsView>& type);

    static Routine ShowAndWait(std::shared_ptr<IUIController> controller,
                               std::shared_ptr<InventoryItemTransaction> transaction, bool blockOtherViews);

protected:
    void ViewDidAppear() override { fiber->Start(Animate()); }
    void ViewWillDisappear() override { fiber->Terminate(); }

private:
    Routine Animate();

    Handle<SagaRewardGrid> rewardGrid;
    std::shared_ptr<InventoryItemTransaction> transaction;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};

// A chest that waits for a tap. It opens once, lets the items out, and closes with 0.
class GiftRewardsView final : public UIView {
public:
    static void Describe(Description<GiftRewardsView>& type);

    static Routine ShowAndWait(std::shared_ptr<IUIController> controller, std::shared_ptr<DefaultGiftRewardData> data);

protected:
    void ViewDidAppear() override;
    void ViewWillDisappear() override { fiber->Terminate(); }

private:
    void Clicked() { OpenOnce(); }
    void OpenOnce();
    Routine Open();

    Handle<SkeletalAnimation> chest;
    Handle<UILabel> text;
    Handle<SceneObject> tapButton;
    std::shared_ptr<IUIController> controller;
    std::shared_ptr<DefaultGiftRewardData> data;
    bool isOpened = false;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
