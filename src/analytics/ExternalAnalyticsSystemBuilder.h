#pragma once

#include <memory>

#include "analytics/ExternalAnalytics.h"
#include "boot/SystemBuilder.h"

struct ExternalAnalyticsSystem {
    std::shared_ptr<IExternalAnalytics> externalAnalytics;
};
class ExternalAnalyticsSystemBuilder final : public SystemBuilder<ExternalAnalyticsSystem> {
public:
    using SystemBuilder::SystemBuilder;
    ExternalAnalyticsSystem Build() override;
};
