#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "notifications/DeepLinks.h"

struct DeepLinkSystem {
    std::shared_ptr<IDeepLinkHandlersRegistry> deepLinkHandlersRegistry;
};
struct DeepLinkingSystemBuilder final
    : SystemBuilder<DeepLinkSystem, IApplicationLifeCycleEvents, IAnalytics, IConstantsProvider> {
    DeepLinkSystem Build();
};
