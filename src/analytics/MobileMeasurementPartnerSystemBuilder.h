#pragma once

#include <memory>

#include "analytics/MeasurementPartners.h"
#include "boot/SystemBuilder.h"

struct MobileMeasurementPartnerSystem {
    std::shared_ptr<IMobileMeasurementPartnerRegistry> mobileMeasurementPartnerRegistry;
    std::shared_ptr<IPersistableAttributionCache> persistableAttributionCache;
};
class MobileMeasurementPartnerSystemBuilder final : public SystemBuilder<MobileMeasurementPartnerSystem> {
public:
    using SystemBuilder::SystemBuilder;
    MobileMeasurementPartnerSystem Build() override;
};
