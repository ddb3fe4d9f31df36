#pragma once

#include <memory>

#include "analytics/ProgressionEvents.h"
#include "boot/SystemBuilder.h"

struct ExternalAnalyticsProgressionEventsClientSystem {
    std::shared_ptr<IClientProgressionEvents> progressionEvents;
    std::shared_ptr<IClientProgressionEventsLogger> logger;
};
class ExternalAnalyticsProgressionEventsClientSystemBuilder final
    : public SystemBuilder<ExternalAnalyticsProgressionEventsClientSystem> {
public:
    using SystemBuilder::SystemBuilder;
    ExternalAnalyticsProgressionEventsClientSystem Build() override;
};
