/*
 * Hands out the shared IInstallTime; the builder lists no needs, although InstallTime itself takes
 * a clock.
 */
#pragma once

#include <memory>

#include "analytics/InstallFacts.h"
#include "boot/SystemBuilder.h"
#include "runtime/DateHelper.h"

struct InstallTimeTrackingSystem {
    std::shared_ptr<IInstallTime> installTime;
};
struct InstallTimeTrackingSystemBuilder final : SystemBuilder<InstallTimeTrackingSystem> {
    InstallTimeTrackingSystem Build();
};
