#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/TimeTracking.h"
#include "runtime/DateHelper.h"

struct TimeTrackingSystem {
    std::shared_ptr<ITimeTracker> timeTracker;
};
class TimeTrackingSystemBuilder final : public SystemBuilder<TimeTrackingSystem, IApplicationLifeCycleEvents> {
public:
    using SystemBuilder::SystemBuilder;
    TimeTrackingSystem Build() override { return Build(std::make_shared<VantrelDateTime>()); }
    TimeTrackingSystem Build(std::shared_ptr<IVantrelDateTime> clock);
};
