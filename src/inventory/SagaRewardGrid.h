#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "inventory/InventoryItem.h"
#include "runtime/Routine.h"
#include "ui/UILabel.h"
#include "ui/UILayouts.h"
#include "ui/UISprite.h"

class IInventoryManager;

// One reward of a grid: its picture, how many, and what it is called.
class RewardItem final : public Component {
public:
    static void Describe(Description<RewardItem>& type);
    void Show(const ItemAmount& reward);

    Handle<UISprite> icon;
    Handle<UILabel> label, title;  // may be missing
};

// One reward by itself, in a small space: for offers, which place it themselves.
class RewardItemFactory {
public:
    explicit RewardItemFactory(std::shared_ptr<IInventoryManager> inventory) : inventory(std::move(inventory)) {}
    RewardItem& CreateBoosterItem(const ItemAmount& reward) const;
    std::string GetFormattedAmount(const ItemAmount& reward) const;

private:
    std::shared_ptr<IInventoryManager> inventory;
};

// Amounts that are counted elsewhere than in the inventory. Who counts them registers this in the ManagerRepository.
class IAmountOutsideInventory {
public:
    virtual ~IAmountOutsideInventory() = default;
    virtual std::optional<int> GetAmount(InventoryItem item) const = 0;  // nothing for items that it doesn't count
};

// Shows rewards side by side, and lets them fly to where the player keeps them. They are in the inventory already:
//
//   inventory->Add(...);
//   grid->Initialize(rewards, true);
//   co_yield grid->Animate(false, true);
class SagaRewardGrid final : public Component {
public:
    struct Slot {
        Handle<UIElement> object;
        ItemAmount item;
    };
    static void Describe(Description<SagaRewardGrid>& type);

    // Adds to what is there. All in one row, or in as many columns as the template has.
    void Initialize(const std::vector<ItemAmount>& rewards, bool overridePresetColumns);
    // In one row, if they are few enough for that; the fewer, the larger.
    void InitializeInRows(const std::vector<ItemAmount>& rewards);
    // Where room is scarce: in the rows that leave them largest, and smaller where they still don't fit.
    void InitializeToFit(const std::vector<ItemAmount>& rewards);
    void Clear();

    // Lets the rewards fly, and ends when the last one has arrived. With `detach` the grid moves above everything else,
    // so that its own view can close meanwhile. Afterwards the bars show the true amounts and the input is on, however
    // the flight ended. What the player has got as well, but sees fly only `later`, isn't counted yet.
    Routine Animate(bool detach, bool dimBackground, std::vector<ItemAmount> later = {});

    void ShowRewards();
    bool IsAnyShown() const;
    const Slot* GetSlotFromInventoryItem(InventoryItem item) const;  // the first slot with this item, or null
    vec3 GetSlotPosition(InventoryItem item) const;
    void RemoveSlotItem(InventoryItem item);  // the other slots stay where they are

    static int GetItemAmount(InventoryItem item);
    float PreferredItemWidth() const { return itemArea->Get<UIElement>()->Size().y; }
    const std::vector<Slot>& Slots() const { return slots; }

    Handle<UIGridLayout> itemArea;
    Handle<RewardItem> customRewardItemPrefab;
    bool precalculateInventoryCounts = true;  // false where the rewards are granted after they have flown

private:
    UIElement& ConstructSprite(const ItemAmount& reward);

    std::vector<Slot> slots;
    int mostColumns = 0;  // those of the template, for a grid that is filled again
};
