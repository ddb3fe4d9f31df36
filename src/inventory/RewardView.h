#pragma once

#include <string>
#include <vector>

#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UIView.h"

class HeldBars;

// Shows rewards that the player has got, lets them fly to where they are kept, and closes with 0:
//
//   inventory->Add(...);
//   co_yield UIViewManager::Instance().ShowView<RewardView>(RewardView::Input{"Well done!", rewards}).WaitForClose();
class RewardView final : public UIView {
public:
    struct Input {
        std::string title;
        std::vector<ItemAmount> rewards;
    };
    static void Describe(Description<RewardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override { fiber->Start(Animate()); }
    void ViewWillDisappear() override;

private:
    Routine Animate();
    Routine HideFrame(Handle<SagaRewardGrid> grid);

    Handle<UIInstantiator> dialog, rewardGrid;
    Input input;
    std::shared_ptr<HeldBars> bars;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};

// The same without a frame: shown with a list of ItemAmount.
class GenericRewardGridView final : public UIView {
public:
    static void Describe(Description<GenericRewardGridView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override { fiber->Start(ShowRewards()); }
    void ViewWillDisappear() override;

private:
    Routine ShowRewards();

    Handle<SagaRewardGrid> rewardGrid;
    std::vector<ItemAmount> rewards;
    std::shared_ptr<HeldBars> bars;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
