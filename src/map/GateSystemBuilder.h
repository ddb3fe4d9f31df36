#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "analytics/ExternalAnalytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "map/GateManager.h"
#include "platform/Configuration.h"

struct GateSystem {
    std::shared_ptr<GateManager> gateManager;
};
struct GateSystemBuilder final : SystemBuilder<GateSystem, IMainProgression, IConfigurationManager, IUserSettings,
                                               IInventoryManager, IAnalytics, IExternalAnalytics> {
    GateSystem Build();
};
