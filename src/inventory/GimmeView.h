#pragma once

#include "inventory/SagaRewardGrid.h"
#include "runtime/Fiber.h"
#include "ui/UIListPanels.h"
#include "ui/UIView.h"

struct UIEvent;

// For developers: gives and takes any item. Nothing in the game shows it: ./play --show UI/GimmeView
class GimmeView final : public UIView {
public:
    static void Describe(Description<GimmeView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    void ShowItems(bool areBoosters);
    void ChangeToDefaultCategory(UIEvent&) { ShowItems(false); }
    void ChangeToBoosterCategory(UIEvent&) { ShowItems(true); }
    void AddSelectedToCart(UIEvent&);
    void ClaimCart(UIEvent&);
    void EmptyCart(UIEvent&) { rewardGrid->Clear(); }
    void ButtonCloseClicked(UIEvent&) { Close(0); }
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
    void OnMoreClicked(UIEvent&) { Change(1); }
    void OnLessClicked(UIEvent&) { Change(-1); }

    Handle<RewardItem> reward;
    ItemAmount current;
    int stepAmount = 5;
};
