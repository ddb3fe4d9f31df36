#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/TimeTracking.h"
#include "inventory/IInventoryManager.h"
#include "inventory/ILivesManager.h"
#include "platform/Configuration.h"

struct LivesSystem {
    std::shared_ptr<ILivesManager> livesManager;
};
struct LivesSystemBuilder final
    : SystemBuilder<LivesSystem, IApplicationLifeCycleEvents, IInventoryManager, ITimeTracker, IConfigurationManager> {
    LivesSystem Build();
};
