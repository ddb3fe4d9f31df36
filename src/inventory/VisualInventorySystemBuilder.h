#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "inventory/IInventoryManager.h"
#include "inventory/IUnlimitedItems.h"
#include "inventory/VisualInventory.h"
#include "ui/UIController.h"

struct VisualInventorySystem {
    std::shared_ptr<IVisualInventory> visualInventory;
};
// Not among the modules of the game: its screens have the shared bars.
struct VisualInventorySystemBuilder final
    : SystemBuilder<VisualInventorySystem, IInventoryManager, IUnlimitedItems, IUIController> {
    VisualInventorySystem Build();
};
