/*
 * Declares the builder that hands out IAnalytics; it needs the facts about the device,
 * configuration getters, the crash reporter, the constants and the install id.
 */
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "analytics/CrashReporter.h"
#include "analytics/InstallFacts.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"

struct VantrelAnalyticsSystem {
    std::shared_ptr<IAnalytics> analytics;
};
struct VantrelAnalyticsSystemBuilder final
    : SystemBuilder<VantrelAnalyticsSystem, ISystemInfo, IConfigurationGetterFactory, ICrashReporter,
                    IConstantsProvider, IInstallId> {
    VantrelAnalyticsSystem Build();
};
