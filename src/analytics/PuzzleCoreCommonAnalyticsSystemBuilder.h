#pragma once

#include "analytics/Analytics.h"
#include "analytics/BasicEvent.h"
#include "boot/FlowStack.h"
#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"

// Tells in every BasicEvent where the player is, and which configuration is in use.
struct PuzzleCoreCommonAnalyticsSystem {};
struct PuzzleCoreCommonAnalyticsSystemBuilder final
    : SystemBuilder<PuzzleCoreCommonAnalyticsSystem, IFlowStack, IConfigurationManager, IAnalytics,
                    IAnalyticsContextProvider> {
    PuzzleCoreCommonAnalyticsSystem Build();
};
