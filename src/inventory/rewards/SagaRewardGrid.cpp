#include "inventory/SagaRewardGrid.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/InventoryManager.h"
#include "inventory/items/Amounts.h"
#include "inventory/rewards/AddToInventoryView.h"
#include "platform/L.h"
#include "ui/UISetup.h"
#include "ui/UIViewManager.h"

// ---- A reward

void RewardItem::Describe(Description<RewardItem>& type) {
    type.Extends<Component>()
        .Field("icon", &RewardItem::icon)
        .Field("label", &RewardItem::label)
        .Field("title", &RewardItem::title);
}

void RewardItem::Show(const ItemAmount& reward) {
    const InventoryDisplayHelper display(InventoryManager::Instance());
    display.SetSpriteForItem(*icon, reward.ItemId);
    if (label) label->SetText(display.GetFormattedQuantity(reward));
    if (!title) return;
    const auto metaData = InventoryManager::Instance().GetMetaData(reward.ItemId);
    title->SetText(metaData ? L::Get(metaData->title) : std::string());  // a server may know newer items
}

RewardItem& RewardItemFactory::CreateBoosterItem(const ItemAmount& reward) const {
    auto& item = Resources::Clone("SpecialOffers/RewardItemTemplate").Need<RewardItem>();
    item.Show(reward);
    return item;
}
std::string RewardItemFactory::GetFormattedAmount(const ItemAmount& reward) const {
    return InventoryDisplayHelper(*inventory).GetFormattedQuantity(reward);
}

// ---- The grid

void SagaRewardGrid::Describe(Description<SagaRewardGrid>& type) {
    type.Extends<Component>()
        .Field("itemArea", &SagaRewardGrid::itemArea)
        .Field("customRewardItemPrefab", &SagaRewardGrid::customRewardItemPrefab)
        .Field("precalculateInventoryCounts", &SagaRewardGrid::precalculateInventoryCounts);
}

void SagaRewardGrid::Initialize(const std::vector<ItemAmount>& rewards, bool overridePresetColumns) {
    if (overridePresetColumns) itemArea->numColums = static_cast<int>(rewards.size());
    for (const ItemAmount& reward : rewards) slots.push_back({&ConstructSprite(reward), reward});
    itemArea->SetEnabled(true);
    itemArea->Get<UIElement>()->DoLayout();
}

void SagaRewardGrid::InitializeInRows(const std::vector<ItemAmount>& rewards) {
    if (mostColumns == 0) mostColumns = itemArea->numColums;
    const bool areFew = static_cast<int>(rewards.size()) < mostColumns;
    itemArea->numColums = mostColumns;
    Initialize(rewards, areFew);
    itemArea->Owner().SetLocalScale(areFew ? 1.3f : 1);
}

void SagaRewardGrid::InitializeToFit(const std::vector<ItemAmount>& rewards) {
    UIElement& element = *itemArea->Get<UIElement>();
    const vec2 area = element.Size() * vec2(itemArea->Owner().LocalScale());
    const int count = static_cast<int>(rewards.size());
    float scale = 0;
    for (int columns = 1; columns <= count; ++columns) {
        const vec2 share = area / (itemArea->maxElementSize * vec2(columns, (count + columns - 1) / columns));
        const float possible = std::min({share.x, share.y, 1.0f});
        if (possible > scale) scale = possible, itemArea->numColums = columns;
    }
    if (scale <= 0) return;
    itemArea->Owner().SetLocalScale(scale);
    element.SetSize(area / scale);
    Initialize(rewards, false);
}

UIElement& SagaRewardGrid::ConstructSprite(const ItemAmount& reward) {
    const SceneObject* prefab =
        customRewardItemPrefab ? &customRewardItemPrefab->Owner() : UISetup::Get().defaultRewardItem.Get();
    SceneObject& object = SceneObject::Clone(*prefab, &itemArea->Owner());
    object.SetName(fmt::format("{:02}", slots.size()));  // the layout goes by the names
    object.SetLayerOfTree(Owner().Layer());
    object.SetActive(true);
    object.Need<RewardItem>().Show(reward);
    return object.Need<UIElement>();
}

void SagaRewardGrid::Clear() {
    for (const Slot& slot : std::exchange(slots, {})) {
        if (!slot.object) continue;
        slot.object->Owner().SetActive(false);
        slot.object->Owner().Destroy();
    }
}

void SagaRewardGrid::ShowRewards() {
    for (const Slot& slot : slots) {
        if (slot.object) slot.object->Owner().SetActive(true);
    }
}

bool SagaRewardGrid::IsAnyShown() const {
    return std::ranges::any_of(slots,
                               [](const Slot& slot) { return slot.object && slot.object->Owner().IsActiveSelf(); });
}

const SagaRewardGrid::Slot* SagaRewardGrid::GetSlotFromInventoryItem(InventoryItem item) const {
    const auto found = std::ranges::find(slots, item, [](const Slot& slot) { return slot.item.ItemId; });
    return found == slots.end() ? nullptr : &*found;
}

vec3 SagaRewardGrid::GetSlotPosition(InventoryItem item) const {
    const Slot* slot = GetSlotFromInventoryItem(item);
    return slot && slot->object ? slot->object->Owner().Position() : vec3(0);
}

void SagaRewardGrid::RemoveSlotItem(InventoryItem item) {
    itemArea->SetEnabled(false);
    for (const Slot& slot : slots) {
        if (slot.item.ItemId == item && slot.object) slot.object->Owner().Destroy();
    }
}

int SagaRewardGrid::GetItemAmount(InventoryItem item) {
    if (ManagerRepository::Has<IAmountOutsideInventory>()) {
        if (const auto amount = ManagerRepository::Get<IAmountOutsideInventory>()->GetAmount(item)) return *amount;
    }
    return InventoryManager::Instance().GetAmount(item);
}

Routine SagaRewardGrid::Animate(bool detach, bool dimBackground, std::vector<ItemAmount> later) {
    itemArea->SetEnabled(false);  // the others stay where they are when one flies away
    std::vector<ItemAmount> rewards;
    for (const Slot& slot : slots) rewards.push_back(slot.item);
    std::vector<ItemAmount> amounts = ItemPackageExtensions::GetMergedItems(rewards);
    later = ItemPackageExtensions::GetMergedItems(later);
    for (ItemAmount& amount : amounts) {
        const std::int64_t added = precalculateInventoryCounts ? amount.Amount : 0,
                           notYet = ItemPackageExtensions::GetAmount(later, amount.ItemId);
        amount.Amount = std::max(AddAmounts(GetItemAmount(amount.ItemId), -added - notYet), 0);
    }

    AddToInventoryView::Input input{.dimBackground = dimBackground};
    if (detach) input.comesAlong = &Owner();
    for (const Slot& slot : slots) {
        int& amount = std::ranges::find(amounts, slot.item.ItemId, &ItemAmount::ItemId)->Amount;
        input.rewards.push_back({slot.item, slot.object, amount});
        amount = AddAmounts(amount, slot.item.Amount);
    }
    const auto view = UIViewManager::Instance().ShowView<AddToInventoryView>(std::move(input));
    co_yield OnExit{[view] {
        if (view.View() && !view->IsClosing()) view->Close(0);
    }};
    co_yield view.WaitForClose();
}
