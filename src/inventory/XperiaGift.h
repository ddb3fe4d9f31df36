#pragma once

#include "inventory/RewardView.h"
#include "platform/MapPopups.h"

class IInventoryManager;

// The maker of some phones gives their players boosters, once. They are granted first and shown afterwards.
class XperiaGiftPopupManager final : public IMapPopup, public std::enable_shared_from_this<XperiaGiftPopupManager> {
public:
    explicit XperiaGiftPopupManager(std::shared_ptr<IInventoryManager> inventory) : inventory(std::move(inventory)) {}

    std::string_view Name() const override { return "XperiaGiftPopupManager"; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override;
    bool ShouldShowPopup() const;

private:
    Routine ShowPopup();

    std::shared_ptr<IInventoryManager> inventory;
};

// Shows rewards, which fly when the player claims them. Closes with 1.
class XperiaGiftRewardView final : public UIView {
public:
    static void Describe(Description<XperiaGiftRewardView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;  // with a RewardView::Input
    void ViewWillDisappear() override { fiber->Terminate(); }
    void Destroyed() override { fiber->Forget(); }

private:
    void Claim(UIEvent&);
    Routine FlyRewards();

    Handle<UIInstantiator> dialog, rewardGrid, claimButton;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};
