// What the screens show of the inventory while rewards fly. The store has them at once; the numbers on the screens
// wait, and climb as each picture lands. For screens with counters of their own, which say where items land and show
// how many there are:
//
//   <Object name="Coins"><InventoryCollectTarget typeToCollect="Coin"/><UILabel/><InventoryLabel inventoryType="Coin"/>
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Event.h"
#include "engine/scene/Component.h"
#include "inventory/InventoryItem.h"
#include "runtime/Routine.h"

using ItemPositions = std::function<vec3(InventoryItem item)>;  // where on the screen each one starts

// Lets the pictures of an item fly to its counter. Made for one flight.
class IFlyingItemsAnimator {
public:
    virtual ~IFlyingItemsAnimator() = default;
    virtual float Progress() const = 0;  // the part of them that has landed
    virtual Routine AnimateFlyingItems(vec3 from, vec3 to, int visibleItems) = 0;
};

// Shows changes of amounts, one after the other. As long as it lives it takes up what changes in the store.
class IInventoryItemAnimator {
public:
    virtual ~IInventoryItemAnimator() = default;
    // Counts up to what the store has, from what was there before the change.
    virtual void AddAnimatingItem(InventoryItem item, int changeByAmount) = 0;
    virtual void AddAnimatingItem(InventoryItem item, int startAmount, int endAmount) = 0;
    virtual void RemoveAnimationsOfType(InventoryItem item) = 0;
    virtual void ClearAnimations() = 0;
    virtual Routine Animate(ItemPositions startPoints) = 0;

    bool disablesInput = true;  // while something flies
    bool isReversed = false;    // what is won flies out of the counter
    // Makes a flight that takes the place of the usual one.
    std::function<std::shared_ptr<IFlyingItemsAnimator>(InventoryItem item)> makeFlight;
};

class IVisualInventory {
public:
    virtual ~IVisualInventory() = default;

    Event<InventoryItem> visualInventoryChanged;
    Event<InventoryItem, int, int> animationStarted, animationEnded;  // from one amount to the other

    // That of the store, unless updates are paused or something flies.
    virtual int GetVisualAmount(InventoryItem item) const = 0;
    virtual void SetVisualAmount(InventoryItem item, int amount) = 0;
    // The shown amounts stay as they are until everybody who holds such a pause has let go of it.
    [[nodiscard]] virtual std::shared_ptr<void> PauseUpdates() = 0;

    // With a filter, only some of the store's changes are shown.
    using Filter = std::function<bool(InventoryItem item, int changeByAmount)>;
    virtual std::shared_ptr<IInventoryItemAnimator> CreateAnimator(Filter filter = {}) = 0;

    // Animate counts up from the amounts that are shown. AnimateDeltaValues counts up to those that the store has
    // already.
    virtual Routine Animate(std::vector<ItemAmount> items, ItemPositions startPoints) = 0;
    virtual Routine AnimateDeltaValues(std::vector<ItemAmount> items, ItemPositions startPoints) = 0;
};

// Where items of a kind land, as long as its view is there.
class InventoryCollectTarget final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Field("typeToCollect", &InventoryCollectTarget::typeToCollect);
    }
    InventoryItem typeToCollect;
};

// Shows the amount of an item on the label beside it, perhaps only what was won since a moment.
class InventoryLabel final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Field("inventoryType", &InventoryLabel::inventoryType);
    }
    void StartListen(std::shared_ptr<IVisualInventory> inventory);
    void StopListen() { changes.End(); }
    void SetBaseValue(int amount);  // is taken off what is shown
    void SetBaseValueToCurrent();

    Event<> amountChanged;
    InventoryItem inventoryType;

protected:
    void Destroyed() override { StopListen(); }  // what still flies tells its amount once more as the game ends

private:
    void UpdateLabel();

    std::shared_ptr<IVisualInventory> visualInventory;
    int baseValue = 0;
    Subscription changes;
};
