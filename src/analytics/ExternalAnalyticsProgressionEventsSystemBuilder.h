/*
 * Declares a builder whose result is empty: it needs the progression events, the external
 * analytics, the install time and configuration getters, but hands nothing on to other systems.
 */
#pragma once

#include "analytics/ExternalAnalytics.h"
#include "analytics/InstallFacts.h"
#include "analytics/ProgressionEvents.h"
#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"

struct ExternalAnalyticsProgressionEventsSystem {};
struct ExternalAnalyticsProgressionEventsSystemBuilder final
    : SystemBuilder<ExternalAnalyticsProgressionEventsSystem, IClientProgressionEvents, IExternalAnalytics,
                    IInstallTime, IConfigurationGetterFactory> {
    ExternalAnalyticsProgressionEventsSystem Build();
};
