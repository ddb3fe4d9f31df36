#pragma once

#include "engine/scene/SceneObject.h"
#include "inventory/VisualInventory.h"

class IInventoryManager;

// Up to five pictures of an item that leave one after the other.
class FlyingItemsAnimator final : public IFlyingItemsAnimator,
                                  public std::enable_shared_from_this<FlyingItemsAnimator> {
public:
    static constexpr int maxItems = 5;

    // They fly on the screen of the parent.
    FlyingItemsAnimator(const IInventoryManager& inventory, InventoryItem item, SceneObject& parent)
        : inventory(inventory), item(item), parent(&parent) {}

    float Progress() const override { return progress; }
    Routine AnimateFlyingItems(vec3 from, vec3 to, int visibleItems) override;

private:
    Routine FlyOne(vec3 from, vec3 to, int index, int count);

    const IInventoryManager& inventory;
    InventoryItem item;
    Handle<SceneObject> parent;
    float progress = 0;
};
