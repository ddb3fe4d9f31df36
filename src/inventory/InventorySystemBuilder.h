#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "analytics/Analytics.h"
#include "analytics/BasicEvent.h"
#include "analytics/ExternalAnalytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/TimeTracking.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "inventory/IUnlimitedItems.h"

struct InventorySystem {
    std::shared_ptr<IInventoryManager> inventoryManager;
    std::shared_ptr<IUnlimitedItems> unlimitedItems;
};
struct InventorySystemBuilder final : SystemBuilder<InventorySystem, IUserSettings, IAnalytics, IExternalAnalytics,
                                                    IAnalyticsContextProvider, ITimeTracker, UnlimitedItemsProvider> {
    InventorySystem Build();
};
