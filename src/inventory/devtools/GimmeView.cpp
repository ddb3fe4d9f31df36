#include "inventory/GimmeView.h"

#include "inventory/InventoryManager.h"
#include "inventory/items/Amounts.h"

// ---- An item

void GimmeItemSelectionItem::Describe(Description<GimmeItemSelectionItem>& type) {
    type.Extends<Component>()
        .Field("reward", &GimmeItemSelectionItem::reward)
        .Field("stepAmount", &GimmeItemSelectionItem::stepAmount)
        .Message("OnMoreClicked", &GimmeItemSelectionItem::OnMoreClicked)
        .Message("OnLessClicked", &GimmeItemSelectionItem::OnLessClicked);
}

void GimmeItemSelectionItem::Initialize(InventoryItem chosen) {
    current = {chosen, 0};
    const auto metaData = InventoryManager::Instance().GetMetaData(chosen);
    if (metaData && metaData->quantityFormat == QuantityFormat::Seconds) stepAmount = 600;
    Change(0);
}

void GimmeItemSelectionItem::Change(int steps) {
    current.Amount = AddAmounts(current.Amount, steps * stepAmount);
    reward->Show(current);
}

int GimmeItemSelectionItem::ReturnAndResetCurrent() {
    const int amount = std::exchange(current.Amount, 0);
    Change(0);
    return amount;
}

// ---- The view

void GimmeView::Describe(Description<GimmeView>& type) {
    type.Extends<UIView>()
        .Field("rewardGrid", &GimmeView::rewardGrid)
        .Field("itemGrid", &GimmeView::itemGrid)
        .Field("itemPrefab", &GimmeView::itemPrefab)
        .Message("ChangeToDefaultCategory", &GimmeView::ChangeToDefaultCategory)
        .Message("ChangeToBoosterCategory", &GimmeView::ChangeToBoosterCategory)
        .Message("AddSelectedToCart", &GimmeView::AddSelectedToCart)
        .Message("ClaimCart", &GimmeView::ClaimCart)
        .Message("EmptyCart", &GimmeView::EmptyCart)
        .Message("ButtonCloseClicked", &UIView::CloseWith<0>);
}

void GimmeView::ViewLoad(const ViewParameters&) {
    if (!InventoryManager::Exists()) return;
    for (const auto& [name, metaData] : InventoryManager::Instance().GetAllMetaData()) {
        SceneObject& object = SceneObject::Clone(*itemPrefab, &itemGrid->Owner());
        object.SetName(name);
        object.Need<GimmeItemSelectionItem>().Initialize(name);
    }
    ShowItems(false);
}

void GimmeView::ShowItems(bool areBoosters) {
    for (auto* item : itemGrid->Owner().GetAllInTree<GimmeItemSelectionItem>(true))
        item->Owner().SetActive(item->Item().Text().starts_with("Booster") == areBoosters);
    itemGrid->Get<UIElement>()->MarkNeedsLayout();
}

void GimmeView::AddSelectedToCart() {
    std::vector<ItemAmount> added;
    for (auto* item : itemGrid->Owner().GetAllInTree<GimmeItemSelectionItem>(true)) {
        if (const int amount = item->ReturnAndResetCurrent()) added.push_back({item->Item(), amount});
    }
    rewardGrid->Initialize(added, false);
}

void GimmeView::ClaimCart() {
    if (!fiber->IsTerminated()) return;  // the items in the cart were given already
    for (const auto& slot : rewardGrid->Slots())
        InventoryManager::Instance().Add(slot.item.ItemId, slot.item.Amount, "cheat");
    fiber->Start(FlyCart());
}

Routine GimmeView::FlyCart() {
    co_yield rewardGrid->Animate(false, true);
    rewardGrid->Clear();
}
