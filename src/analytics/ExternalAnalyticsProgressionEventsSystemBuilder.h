#pragma once

#include "analytics/ExternalAnalytics.h"
#include "analytics/InstallFacts.h"
#include "analytics/ProgressionEvents.h"
#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"

struct ExternalAnalyticsProgressionEventsSystem {};
class ExternalAnalyticsProgressionEventsSystemBuilder final
    : public SystemBuilder<ExternalAnalyticsProgressionEventsSystem, IClientProgressionEvents, IExternalAnalytics,
                           IInstallTime, IConfigurationGetterFactory> {
public:
    using SystemBuilder::SystemBuilder;
    ExternalAnalyticsProgressionEventsSystem Build() override;
};
