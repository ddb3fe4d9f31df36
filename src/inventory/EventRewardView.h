#pragma once

#include <memory>
#include <vector>

#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/HeldBars.h"
#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UIViewManager.h"

// What the player has won, mostly in a chest that he opens: it flies to where it is kept. Closes with 1.
//
//   inventory->Add(rewards, "TreasureHuntReward");
//   co_yield UIViewManager::Instance().ShowView<EventRewardView>(rewards).WaitForClose();
class EventRewardView : public UIView {
public:
    static void Describe(Description<EventRewardView>& type);
    // From an event's own template, "LevelRush/LevelRushRewardView".
    static UIViewState Show(const std::string& path, std::vector<ItemAmount> rewards);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override { bars = std::make_shared<HeldBars>(*this, rewards); }
    void ViewDidAppear() override;
    void ViewWillDisappear() override;

private:
    void ClaimClicked();
    Routine Open();

    Handle<UIInstantiator> dialog;    // with a button that opens the chest; without one it opens by itself
    Handle<SkeletalAnimation> chest;  // may be missing, too
    Handle<SagaRewardGrid> rewardGrid;
    float chestOpenAnimationDelay = 0;  // until the rewards fly
    std::vector<ItemAmount> rewards;
    std::shared_ptr<HeldBars> bars;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
    bool isClaimed = false;
};
