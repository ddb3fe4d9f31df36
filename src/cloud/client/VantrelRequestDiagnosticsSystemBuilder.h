#pragma once

#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/SystemBuilder.h"
#include "cloud/client/VantrelRequest.h"
#include "platform/Configuration.h"
#include "runtime/DateHelper.h"

// Reports how long requests take, on as many devices as the configuration says.
struct VantrelRequestDiagnosticsSystem {};
struct VantrelRequestDiagnosticsSystemBuilder final
    : SystemBuilder<VantrelRequestDiagnosticsSystem, IRequestEvents, IAnalytics, IConfigurationGetterFactory,
                    IApplicationLifeCycleEvents> {
    VantrelRequestDiagnosticsSystem Build(
        std::shared_ptr<IVantrelDateTime> clock = std::make_shared<VantrelDateTime>());
};
