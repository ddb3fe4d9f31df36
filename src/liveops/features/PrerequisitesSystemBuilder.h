#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "liveops/features/IPrerequisites.h"

struct PrerequisitesSystem {
    std::shared_ptr<IPrerequisites> prerequisites;
};
class PrerequisitesSystemBuilder final
    : public SystemBuilder<PrerequisitesSystem, IAnalytics, ExpirationConfiguration> {
public:
    using SystemBuilder::SystemBuilder;
    PrerequisitesSystem Build() override;
};
