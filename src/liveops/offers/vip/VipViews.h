#pragma once

#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// Tells that the program can be joined.
class VipProgramUnlockedView final : public UIView {
public:
    static void Describe(Description<VipProgramUnlockedView>& type);
};

// Sells the program, or says from which level on it will be there.
class VipProgramNotSubscriberView final : public UIView {
public:
    static void Describe(Description<VipProgramNotSubscriberView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void InitializeReadyView();
    void ShowPrice();
    void InitializeNotReadyView();
    void ButtonCloseClicked();
    void ButtonBuyClicked();
    static Routine Purchase(Handle<VipProgramNotSubscriberView> view);

    Handle<SceneObject> pivotLocked, pivotUnlocked;
    Handle<UILabel> lockedDescription, bonusDescription, days;
    Handle<UIInstantiator> buyButton;
    Subscription pricesUpdated;
    bool processingPurchase = false;
};

// A ball of mirrors with presents in it.
class VipBox final : public Component {
public:
    static void Describe(Description<VipBox>& type);
    void Close();
    Routine Open();

private:
    Handle<SkeletalAnimation> discoBall;
};

// Gives a VIP what waits for him, or says when the next gift comes.
class VipProgramSubscriberView final : public UIView {
public:
    static void Describe(Description<VipProgramSubscriberView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Update() override;
    void ViewWillDisappear() override;

private:
    void UpdateUIFromState();
    void ShowDaysLeft();
    Routine WaitForNextBonus();
    Routine ClaimReward();
    Routine AnimateBonus(std::vector<ItemAmount> bonus);
    void AnimCalendarWobble();
    void ButtonClaimClicked();

    Handle<UILabel> waitTimer, days, unit, claimDescription;
    Handle<SceneObject> pivotClaim, pivotWait, calendar;
    Handle<UIInstantiator> dialog;
    Handle<VipBox> box;
    Handle<SagaRewardGrid> rewardGrid;
    bool needUpdateUI = false;  // done in the next frame, because a fiber can't restart itself
    std::shared_ptr<Fiber> logicFiber = Fiber::Of(*this), animFiber = Fiber::Of(*this);
};
