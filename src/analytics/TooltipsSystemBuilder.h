/*
 * Declares a builder that needs IAnalytics and hands out the listener that is told of shown
 * tooltips.
 */
#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "analytics/Tooltips.h"
#include "boot/SystemBuilder.h"

struct TooltipsSystem {
    std::shared_ptr<ITooltipListener> tooltipListener;
};

struct TooltipsSystemBuilder final : SystemBuilder<TooltipsSystem, IAnalytics> {
    TooltipsSystem Build();
};
