#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "content/DeviceTier.h"
#include "platform/ApplicationExit.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"

struct TieredPerformanceSystem {
    std::shared_ptr<IDeviceTier> deviceTier;
};
struct TieredPerformanceSystemBuilder final
    : SystemBuilder<TieredPerformanceSystem, IConfigurationManager, IAnalytics, ISystemInfo, ApplicationExit> {
    TieredPerformanceSystem Build();
};
