/*
 * Declares a builder that lists no needs and hands out two interfaces: one to subscribe to
 * completed levels and chapters, one to report completed levels.
 */
#pragma once

#include <memory>

#include "analytics/ProgressionEvents.h"
#include "boot/SystemBuilder.h"

struct ExternalAnalyticsProgressionEventsClientSystem {
    std::shared_ptr<IClientProgressionEvents> progressionEvents;
    std::shared_ptr<IClientProgressionEventsLogger> logger;
};
struct ExternalAnalyticsProgressionEventsClientSystemBuilder final
    : SystemBuilder<ExternalAnalyticsProgressionEventsClientSystem> {
    ExternalAnalyticsProgressionEventsClientSystem Build();
};
