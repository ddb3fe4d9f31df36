#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/SystemBuilder.h"
#include "liveops/features/IPrerequisites.h"

struct PrerequisitesSystem {
    std::shared_ptr<IPrerequisites> prerequisites;
};
struct PrerequisitesSystemBuilder final : SystemBuilder<PrerequisitesSystem, IAnalytics, ExpirationConfiguration> {
    PrerequisitesSystem Build();
};
