#pragma once

#include <memory>

#include "analytics/InstallFacts.h"
#include "boot/SystemBuilder.h"
#include "runtime/DateHelper.h"

struct InstallTimeTrackingSystem {
    std::shared_ptr<IInstallTime> installTime;
};
class InstallTimeTrackingSystemBuilder final : public SystemBuilder<InstallTimeTrackingSystem> {
public:
    using SystemBuilder::SystemBuilder;
    InstallTimeTrackingSystem Build() override;
};
