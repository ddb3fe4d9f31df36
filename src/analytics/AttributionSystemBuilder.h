#pragma once

#include "analytics/Analytics.h"
#include "analytics/Attribution.h"
#include "analytics/ExternalAnalytics.h"
#include "analytics/MeasurementPartners.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"

struct AttributionSystem {};
struct AttributionSystemBuilder final
    : SystemBuilder<AttributionSystem, IExternalAnalytics, IAnalytics, ISystemInfo, IConfigurationManager,
                    IMobileMeasurementPartnerRegistry, IForceSKAdNetworkHandling, IConstantsProvider, IAttributionSdk> {
    AttributionSystem Build();
};
