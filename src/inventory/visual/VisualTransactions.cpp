#include "inventory/VisualTransactions.h"

#include "inventory/IInventoryManager.h"
#include "inventory/items/Amounts.h"

// The pause ends with this routine, so the counters follow the inventory again however it ends.
Routine InventoryItemTransaction::Animate(ItemPositions startPoints) {
    co_yield OnExit{[pause = std::exchange(pause, {})] {}};
    co_yield Show(std::move(startPoints));
}

void InventoryTransaction::Add(const std::vector<ItemAmount>& added, const std::string& cause) {
    inventory->Add(added, cause);
    items.insert(items.end(), added.begin(), added.end());
    items = ItemPackageExtensions::GetMergedItems(items);
}
Routine InventoryTransaction::Show(ItemPositions startPoints) {
    return visualInventory->Animate(items, std::move(startPoints));
}

void VisualInventoryDeltaValuesTransaction::Add(const std::vector<ItemAmount>& added, const std::string&) {
    for (const auto& [item, amount] : added)
        visualInventory->SetVisualAmount(item,
                                         AddAmounts(visualInventory->GetVisualAmount(item), -std::int64_t{amount}));
    items.insert(items.end(), added.begin(), added.end());
    items = ItemPackageExtensions::GetMergedItems(items);
}
Routine VisualInventoryDeltaValuesTransaction::Show(ItemPositions startPoints) {
    return visualInventory->AnimateDeltaValues(items, std::move(startPoints));
}
