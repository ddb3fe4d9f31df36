#include "inventory/UserCareManager.h"

#include <algorithm>
#include <charconv>

#include "inventory/IInventoryManager.h"
#include "inventory/items/Amounts.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

const std::vector<InventoryItem>& BoosterItems() {
    static const std::vector<InventoryItem> items{
        InventoryItem::BoosterRainbowBubble, InventoryItem::BoosterSuperQueue, InventoryItem::BoosterFinalPower,
        InventoryItem::BoosterShield,        InventoryItem::BoosterSuperAim,   InventoryItem::BoosterExtraMoves};
    return items;
}

std::vector<InventoryItem> AllItems() {
    std::vector<InventoryItem> all{InventoryItem::Coin};
    all.insert(all.end(), BoosterItems().begin(), BoosterItems().end());
    return all;
}

// The number of used items is stored signed, because it is turned into items again.
std::string KeyOf(InventoryItem item) { return "UserCareManagerItemUsed" + item.Text(); }

int GetUsed(InventoryItem item) {
    const std::string text = VantrelPlayerPrefs::GetSecuredString(KeyOf(item));
    int used = 0;
    std::from_chars(text.data(), text.data() + text.size(), used);
    return used;
}

}  // namespace

UserCareManager::UserCareManager(std::shared_ptr<IInventoryManager> givenInventory, const ICrashReporter& crashes)
    : inventory(std::move(givenInventory)) {
    for (const InventoryItem& item : AllItems()) {
        const int used = crashes.DidCrashInLastSession() ? GetUsed(item) : 0;
        if (used <= 0) continue;
        inventory->Add(item, used, "UserCareRestore");
        crashedInLastSession = true;
    }
    ClearSavedItems();  // stored together with the returned items, so that they are never returned twice
}

void UserCareManager::StartCare(InventoryItem item) {
    if (std::ranges::find(items, item) == items.end()) items.push_back(item);
    if (!changes.IsActive())
        changes = inventory->inventoryChanged.Subscribe([this](const ItemChangeInfo& change) { WriteDown(change); });
}

void UserCareManager::StopCare(InventoryItem item) {
    std::erase(items, item);
    if (items.empty()) changes.End();
}

void UserCareManager::StartBoosterCare() {
    for (const InventoryItem& item : BoosterItems()) StartCare(item);
}
void UserCareManager::StopBoosterCare() {
    for (const InventoryItem& item : BoosterItems()) StopCare(item);
}

void UserCareManager::ClearSavedItems() {
    items.clear();
    changes.End();
    bool wasAnyUsed = false;
    for (const InventoryItem& item : AllItems()) {
        wasAnyUsed |= VantrelPlayerPrefs::HasKey(KeyOf(item));
        VantrelPlayerPrefs::DeleteKey(KeyOf(item));
    }
    if (wasAnyUsed) VantrelPlayerPrefs::Save();  // a crash that follows has nothing to return any more
}

// Notes what was spent. The note and the new amount lie in the same file, so one never reaches the disk without the
// other.
void UserCareManager::WriteDown(const ItemChangeInfo& change) {
    if (change.ChangeByAmount >= 0 || std::ranges::find(items, change.Item) == items.end()) return;
    const int used = AddAmounts(GetUsed(change.Item), -std::int64_t{change.ChangeByAmount});
    VantrelPlayerPrefs::SetSecuredString(KeyOf(change.Item), std::to_string(used));
}
