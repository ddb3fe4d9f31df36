#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "analytics/Tooltips.h"
#include "boot/SystemBuilder.h"

struct TooltipsSystem {
    std::shared_ptr<ITooltipListener> tooltipListener;
};

class TooltipsSystemBuilder final : public SystemBuilder<TooltipsSystem, IAnalytics> {
public:
    using SystemBuilder::SystemBuilder;
    TooltipsSystem Build() override;
};
