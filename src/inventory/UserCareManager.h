#pragma once

#include <memory>
#include <string>

#include "analytics/CrashReporter.h"
#include "base/Event.h"
#include "inventory/InventoryItem.h"

class IInventoryManager;
struct ItemChangeInfo;

// Gives back what a crash took. While an item is cared for, all that is spent of it is written down. ClearSavedItems
// forgets that when all has gone well; otherwise the start after a crash returns it.
class UserCareManager final {
public:
    UserCareManager(std::shared_ptr<IInventoryManager> inventory, const ICrashReporter& crashes);

    void StartCare(InventoryItem item);
    void StopCare(InventoryItem item);
    void StartBoosterCare();
    void StopBoosterCare();
    void ClearSavedItems();

    bool CrashedInLastSession() const { return crashedInLastSession; }  // and something was returned
    void ResetCrashCheck() { crashedInLastSession = false; }

private:
    void WriteDown(const ItemChangeInfo& change);

    std::shared_ptr<IInventoryManager> inventory;
    std::vector<InventoryItem> items;  // cared for now
    bool crashedInLastSession = false;
    Subscription changes;
};
