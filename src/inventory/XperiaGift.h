#pragma once

#include "inventory/RewardView.h"
#include "platform/MapPopupManager.h"

class IInventoryManager;

// The maker of some phones gives their players boosters, once. They are granted first and shown afterwards.
std::shared_ptr<IMapPopup> MakeXperiaGiftPopup(const std::shared_ptr<IInventoryManager>& inventory);

// Shows rewards, which fly when the player claims them. Closes with 1.
class XperiaGiftRewardView final : public UIView {
public:
    static void Describe(Description<XperiaGiftRewardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;  // with a RewardView::Input
    void ViewWillDisappear() override { fiber->Terminate(); }

private:
    void Claim();
    Routine FlyRewards();

    Handle<UIInstantiator> dialog, rewardGrid, claimButton;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
