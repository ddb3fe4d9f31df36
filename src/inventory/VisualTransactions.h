#pragma once

#include "inventory/VisualInventory.h"

class IInventoryManager;

// A reward that is going to be shown. As long as the transaction lives, the counters stay as they were before it; they
// count up when it is animated, once.
class IVisualTransaction {
public:
    virtual ~IVisualTransaction() = default;
};

class InventoryItemTransaction : public IVisualTransaction {
public:
    virtual void Add(const std::vector<ItemAmount>& added, const std::string& cause) = 0;
    const std::vector<ItemAmount>& GetItems() const { return items; }  // one line an item
    void ClearItems() { items.clear(); }
    // Lets the items fly from these places to their counters.
    Routine Animate(ItemPositions startPoints);

protected:
    explicit InventoryItemTransaction(std::shared_ptr<IVisualInventory> visualInventory)
        : visualInventory(std::move(visualInventory)), pause(this->visualInventory->PauseUpdates()) {}
    virtual Routine Show(ItemPositions startPoints) = 0;

    std::vector<ItemAmount> items;
    std::shared_ptr<IVisualInventory> visualInventory;

private:
    std::shared_ptr<void> pause;
};

// Gives the items as they are added.
class InventoryTransaction final : public InventoryItemTransaction {
public:
    InventoryTransaction(std::shared_ptr<IInventoryManager> inventory,
                         std::shared_ptr<IVisualInventory> visualInventory)
        : InventoryItemTransaction(std::move(visualInventory)), inventory(std::move(inventory)) {}
    void Add(const std::vector<ItemAmount>& added, const std::string& cause) override;

protected:
    Routine Show(ItemPositions startPoints) override;

private:
    std::shared_ptr<IInventoryManager> inventory;
};

// For items that are in the inventory already: the counters are set back by their amounts at once, and count up again.
class VisualInventoryDeltaValuesTransaction final : public InventoryItemTransaction {
public:
    explicit VisualInventoryDeltaValuesTransaction(std::shared_ptr<IVisualInventory> visualInventory)
        : InventoryItemTransaction(std::move(visualInventory)) {}
    void Add(const std::vector<ItemAmount>& added, const std::string& cause) override;

protected:
    Routine Show(ItemPositions startPoints) override;
};
