#include "inventory/VisualInventory.h"

#include <algorithm>
#include <cmath>

#include "inventory/InventoryManager.h"
#include "inventory/VisualInventorySystemBuilder.h"
#include "inventory/items/Amounts.h"
#include "inventory/visual/FlyingItemsAnimator.h"
#include "platform/L.h"
#include "ui/HeldInput.h"
#include "ui/UILabel.h"

namespace {

// Where each item lands: the newest view that has a place for it counts.
class RewardAreaModel {
public:
    explicit RewardAreaModel(IUIController& controller)
        : created(controller.ViewCreated.Subscribe([this](UIView& view) {
              for (auto* target : view.Owner().GetAllInTree<InventoryCollectTarget>()) targets.emplace_back(target);
          })),
          destroyed(controller.ViewDestroyed.Subscribe([this](UIView& view) {
              std::erase_if(targets,
                            [&](const auto& target) { return !target || target->Owner().IsBelow(view.Owner()); });
          })) {}

    InventoryCollectTarget* GetTarget(InventoryItem item) const {
        const auto fits = [&](const auto& target) { return target && target->typeToCollect == item; };
        const auto found = std::find_if(targets.rbegin(), targets.rend(), fits);
        return found == targets.rend() ? nullptr : found->Get();
    }

private:
    std::vector<Handle<InventoryCollectTarget>> targets;
    Subscription created, destroyed;
};

class VisualInventory final : public IVisualInventory, public std::enable_shared_from_this<VisualInventory> {
public:
    VisualInventory(std::shared_ptr<IInventoryManager> givenStore, std::shared_ptr<IUnlimitedItems> unlimitedItems,
                    std::shared_ptr<IUIController> givenController)
        : store(std::move(givenStore)),
          unlimitedItems(std::move(unlimitedItems)),
          controller(std::move(givenController)),
          areas(*controller) {
        changes = store->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) {
            if (animators == 0) visualInventoryChanged.Raise(change.Item);  // otherwise the animators show the change
        });
    }

    int GetVisualAmount(InventoryItem item) const override {
        if (animators == 0 && pauses == 0) return store->GetAmount(item);
        const auto found = snapshot.find(item.Text());
        return found == snapshot.end() ? 0 : found->second;
    }
    void SetVisualAmount(InventoryItem item, int amount) override {
        snapshot[item.Text()] = std::max(amount, 0);
        visualInventoryChanged.Raise(item);
    }
    std::shared_ptr<void> PauseUpdates() override { return Hold(pauses); }

    std::shared_ptr<IInventoryItemAnimator> CreateAnimator(Filter filter) override;
    Routine Animate(std::vector<ItemAmount> items, ItemPositions startPoints) override;
    Routine AnimateDeltaValues(std::vector<ItemAmount> items, ItemPositions startPoints) override;

    std::shared_ptr<IInventoryManager> store;
    std::shared_ptr<IUnlimitedItems> unlimitedItems;
    std::shared_ptr<IUIController> controller;
    RewardAreaModel areas;

    // Keeps showing the present amounts until the last holder lets go.
    std::shared_ptr<void> Hold(int& count) {
        if (animators == 0 && pauses == 0) snapshot = InventoryManager::Instance().GetState().items;
        ++count;
        return {nullptr, [self = shared_from_this(), &count](void*) {
                    --count;
                    self->CatchUp();
                }};
    }
    int animators = 0, pauses = 0;

private:
    void CatchUp() {
        if (animators > 0 || pauses > 0) return;
        auto shown = std::exchange(snapshot, {});
        for (const auto& [item, amount] : InventoryManager::Instance().GetState().items) shown.try_emplace(item, 0);
        for (const auto& [item, amount] : shown) {
            if (store->GetAmount(item) != amount) visualInventoryChanged.Raise(item);
        }
    }

    std::map<std::string, int> snapshot;
    Subscription changes;
};

class Animator final : public IInventoryItemAnimator, public std::enable_shared_from_this<Animator> {
public:
    explicit Animator(std::shared_ptr<VisualInventory> inventory) : inventory(std::move(inventory)) {}

    void ListenToStore(IVisualInventory::Filter filter) {
        hold = inventory->Hold(inventory->animators);
        changes = inventory->store->inventoryChanged.Subscribe([this, filter](const ItemChangeInfo& change) {
            if (!filter || filter(change.Item, change.ChangeByAmount)) StoreChanged(change);
        });
    }

    void AddAnimatingItem(InventoryItem item, int changeByAmount) override {
        const int end = inventory->store->GetAmount(item);
        AddAnimatingItem(item, AddAmounts(end, -std::int64_t{changeByAmount}), end);
    }
    void AddAnimatingItem(InventoryItem item, int startAmount, int endAmount) override {
        inventory->SetVisualAmount(item, startAmount);
        Queue(item, startAmount, endAmount);
    }
    void Queue(InventoryItem item, int startAmount, int endAmount) {
        queue.push_back({item, std::max(startAmount, 0), endAmount});
    }
    void RemoveAnimationsOfType(InventoryItem item) override {
        std::erase_if(queue, [&](const Change& change) { return change.item == item; });
    }
    void ClearAnimations() override { queue.clear(); }

    Routine Animate(ItemPositions startPoints) override {
        for (const Change& change : std::exchange(queue, {})) co_yield AnimateItem(change, startPoints);
    }

private:
    struct Change {
        InventoryItem item;
        int start, end;
    };

    // Unlimited lives also fill up the normal ones. Only one of the two changes is animated.
    void StoreChanged(const ItemChangeInfo& change) {
        const int end = inventory->store->GetAmount(change.Item);
        if (change.Item == InventoryItem::UnlimitedLives) RemoveAnimationsOfType(InventoryItem::Life);
        if (change.Item == InventoryItem::Life &&
            std::ranges::find(queue, InventoryItem::UnlimitedLives, &Change::item) != queue.end())
            return inventory->SetVisualAmount(change.Item, end);
        Queue(change.Item, AddAmounts(end, -std::int64_t{change.ChangeByAmount}), end);
    }

    // Animates one change. However that ends, the final amount is shown and the input is on.
    Routine AnimateItem(Change change, ItemPositions startPoints) {
        const bool isUnlimited = inventory->unlimitedItems->IsUnlimitedType(change.item);
        const InventoryItem shown = inventory->unlimitedItems->GetCorrespondingNonUnlimitedItem(change.item);
        const int end = isUnlimited ? inventory->store->GetAmount(shown) : change.end,
                  start = isUnlimited ? end : change.start;
        const auto fiber = std::make_shared<Fiber>(FiberBucket::Manual);
        std::optional<HeldInput> held;
        if (disablesInput) held.emplace();
        co_yield OnExit{[inventory = inventory, fiber, shown, end] {
            fiber->Terminate();
            inventory->SetVisualAmount(shown, end);
        }};
        inventory->animationStarted.Raise(shown, start, end);
        InventoryCollectTarget* target = inventory->areas.GetTarget(shown);
        if (!target) co_return;

        vec3 from = startPoints(change.item), to = target->Owner().Position();
        from.z = to.z = std::min(from.z, to.z) - 20;  // in front of both
        if ((end < start) != isReversed) std::swap(from, to);
        const UIView* top = inventory->controller->TopView();
        SceneObject& above = top ? top->Owner() : target->Owner();
        const auto flight = makeFlight ? makeFlight(change.item)
                                       : std::make_shared<FlyingItemsAnimator>(*inventory->store, change.item, above);
        fiber->Start(flight->AnimateFlyingItems(from, to, isUnlimited ? 1 : std::abs(end - start)));
        while (fiber->Step()) {
            const double amount =
                start + (static_cast<double>(end) - start) * std::clamp(flight->Progress(), 0.0f, 1.0f);
            inventory->SetVisualAmount(shown, static_cast<int>(std::nearbyint(amount + 0.49)));
            co_yield NextFrame{};
        }
        inventory->animationEnded.Raise(shown, start, end);
    }

    std::shared_ptr<VisualInventory> inventory;
    std::vector<Change> queue;
    std::shared_ptr<void> hold;
    Subscription changes;
};

std::shared_ptr<IInventoryItemAnimator> VisualInventory::CreateAnimator(Filter filter) {
    const auto animator = std::make_shared<Animator>(shared_from_this());
    animator->ListenToStore(std::move(filter));
    return animator;
}

Routine VisualInventory::Animate(std::vector<ItemAmount> items, ItemPositions startPoints) {
    const auto animator = std::make_shared<Animator>(shared_from_this());
    for (const auto& [item, amount] : items) {
        const int start = GetVisualAmount(item);
        animator->Queue(item, start, AddAmounts(start, amount));
    }
    return animator->Animate(std::move(startPoints));
}

Routine VisualInventory::AnimateDeltaValues(std::vector<ItemAmount> items, ItemPositions startPoints) {
    const auto animator = std::make_shared<Animator>(shared_from_this());
    for (const auto& [item, amount] : items) animator->AddAnimatingItem(item, amount);
    return animator->Animate(std::move(startPoints));
}

}  // namespace

VisualInventorySystem VisualInventorySystemBuilder::Build() {
    const auto& [inventory, unlimitedItems, controller] = needed;
    return {std::make_shared<VisualInventory>(inventory, unlimitedItems, controller)};
}

// ---- Labels

void InventoryLabel::StartListen(std::shared_ptr<IVisualInventory> inventory) {
    visualInventory = std::move(inventory);
    changes = visualInventory->visualInventoryChanged.Subscribe([this](InventoryItem item) {
        if (item == inventoryType) UpdateLabel();
    });
    UpdateLabel();
}
void InventoryLabel::SetBaseValue(int amount) {
    baseValue = amount;
    if (visualInventory) UpdateLabel();
}
void InventoryLabel::SetBaseValueToCurrent() { SetBaseValue(visualInventory->GetVisualAmount(inventoryType)); }

void InventoryLabel::UpdateLabel() {
    Get<UILabel>()->SetText(L::FormatNumber(std::int64_t{visualInventory->GetVisualAmount(inventoryType)} - baseValue));
    amountChanged.Raise();
}
