#pragma once

#include <vector>

#include "engine/skeleton/SkeletalAnimation.h"
#include "inventory/InventoryItem.h"
#include "map/SideMapButtons.h"
#include "runtime/Fiber.h"
#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UIProgressBar.h"
#include "ui/UIView.h"

// Beside the map: how many cookies there are.
class BonusDropMapButton final : public SideMapButton {
public:
    static void Describe(Description<BonusDropMapButton>& type);
    bool VisibilityChecker(const std::any& data) override;
    AreaSide Side() const override { return AreaSide::Left; }
    bool WantsAttention() const override;

protected:
    void Enabled() override;
    void Disabled() override { inventoryChanged.End(); }

private:
    void ButtonClicked();

    Handle<UILabel> label;
    Subscription inventoryChanged;
};

// The machine that makes a prize of cookies: what it still lacks, or a button that starts it.
class BonusDropInfoView final : public UIView {
public:
    static void Describe(Description<BonusDropInfoView>& type);

protected:
    void ViewWillAppear() override { UpdateUI(); }
    void ViewDidDisappear() override { fiber->Terminate(); }

private:
    void UseMachine();
    void UpdateUI();
    void ShowPrizes(const std::vector<ItemAmount>& pool);
    void ShowPrize(const ItemAmount& prize);
    void HideOnTap();
    Routine Open(ItemAmount prize);
    Routine Spin();

    struct Prize {
        Handle<SceneObject> place;
        Handle<UISprite> icon;
        Handle<UILabel> amount;
        static void Describe(Description<Prize>& type);
    };
    std::vector<Prize> prizes;  // the places for what can be won
    Handle<UIInstantiator> dialog;
    Handle<UILabel> collectLabel, infoLabel, prizeName, boosterName, coinAmount;
    Handle<UIProgressBar> bar;
    Handle<SceneObject> readyPivot, notReadyPivot, coinPrize, prizePanel, machine;
    Handle<UISprite> boosterSprite;
    Handle<SkeletalAnimation> fortuneCat;
    std::vector<Handle<SceneObject>> objectsToHideOnTap;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
