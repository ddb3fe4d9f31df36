#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/TimeTracking.h"
#include "runtime/DateHelper.h"

struct TimeTrackingSystem {
    std::shared_ptr<ITimeTracker> timeTracker;
};
struct TimeTrackingSystemBuilder final : SystemBuilder<TimeTrackingSystem, IApplicationLifeCycleEvents> {
    TimeTrackingSystem Build(std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());
};
