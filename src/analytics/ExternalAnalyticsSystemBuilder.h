/*
 * Hands out the shared IExternalAnalytics, from a builder that lists no needs of its own.
 */
#pragma once

#include <memory>

#include "analytics/ExternalAnalytics.h"
#include "boot/SystemBuilder.h"

struct ExternalAnalyticsSystem {
    std::shared_ptr<IExternalAnalytics> externalAnalytics;
};
struct ExternalAnalyticsSystemBuilder final : SystemBuilder<ExternalAnalyticsSystem> {
    ExternalAnalyticsSystem Build();
};
