#pragma once

#include "analytics/Analytics.h"
#include "cloud/client/TimeTracking.h"
#include "inventory/IUnlimitedItems.h"

class IInventoryManager;
struct ItemChangeInfo;

class UnlimitedItems final : public IUnlimitedItems {
public:
    UnlimitedItems(std::shared_ptr<IInventoryManager> inventory, std::shared_ptr<ITimeTracker> timeTracker,
                   std::shared_ptr<UnlimitedItemsProvider> provider, std::shared_ptr<IAnalytics> analytics);

    int GetTimeLeftInSeconds(InventoryItem item) const override;
    bool IsUnlimitedType(InventoryItem item) const override { return provider->IsUnlimitedType(item); }
    InventoryItem GetCorrespondingNonUnlimitedItem(InventoryItem item) const override {
        return provider->GetCorrespondingNonUnlimitedItem(item);
    }

private:
    void ItemChanged(const ItemChangeInfo& change);
    void TimerExpired(const ITimer& timer);

    std::shared_ptr<IInventoryManager> inventory;
    std::shared_ptr<ITimeTracker> timeTracker;
    std::shared_ptr<UnlimitedItemsProvider> provider;
    std::shared_ptr<IAnalytics> analytics;
    Subscription changes, expiries;
};
