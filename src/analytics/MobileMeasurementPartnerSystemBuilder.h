/*
 * Hands out the registry of measurement partners together with the cache of the attribution, from
 * one builder that lists no needs.
 */
#pragma once

#include <memory>

#include "analytics/MeasurementPartners.h"
#include "boot/SystemBuilder.h"

struct MobileMeasurementPartnerSystem {
    std::shared_ptr<IMobileMeasurementPartnerRegistry> mobileMeasurementPartnerRegistry;
    std::shared_ptr<IPersistableAttributionCache> persistableAttributionCache;
};
struct MobileMeasurementPartnerSystemBuilder final : SystemBuilder<MobileMeasurementPartnerSystem> {
    MobileMeasurementPartnerSystem Build();
};
