#pragma once

#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelRequest.h"
#include "platform/Configuration.h"
#include "runtime/DateHelper.h"

// Reports how long requests take, on as many devices as the configuration says.
struct VantrelRequestDiagnosticsSystem {};
class VantrelRequestDiagnosticsSystemBuilder final
    : public SystemBuilder<VantrelRequestDiagnosticsSystem, IRequestEvents, IAnalytics, IConfigurationGetterFactory,
                           IApplicationLifeCycleEvents> {
public:
    using SystemBuilder::SystemBuilder;
    VantrelRequestDiagnosticsSystem Build() override { return Build(std::make_shared<VantrelDateTime>()); }
    VantrelRequestDiagnosticsSystem Build(std::shared_ptr<IVantrelDateTime> clock);
};
