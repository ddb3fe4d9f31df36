#pragma once

#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"
#include "ui/UIListPanels.h"
#include "ui/UIView.h"

// For developers: gives and takes any item. Nothing in the game shows it: ./play --show UI/GimmeView
class GimmeView final : public UIView {
public:
    static void Describe(Description<GimmeView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ShowItems(bool areBoosters);
    void ChangeToDefaultCategory() { ShowItems(false); }
    void ChangeToBoosterCategory() { ShowItems(true); }
    void AddSelectedToCart();
    void ClaimCart();
    void EmptyCart() { rewardGrid->Clear(); }
    Routine FlyCart();

    Handle<SagaRewardGrid> rewardGrid;
    Handle<UIGridLayout> itemGrid;
    Handle<SceneObject> itemPrefab;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};

// An item to choose from, with how many of it.
class GimmeItemSelectionItem final : public Component {
public:
    static void Describe(Description<GimmeItemSelectionItem>& type);

    void Initialize(InventoryItem chosen);
    InventoryItem Item() const { return current.ItemId; }
    int ReturnAndResetCurrent();

private:
    void Change(int steps);
    void OnMoreClicked() { Change(1); }
    void OnLessClicked() { Change(-1); }

    Handle<RewardItem> reward;
    ItemAmount current;
    int stepAmount = 5;
};
