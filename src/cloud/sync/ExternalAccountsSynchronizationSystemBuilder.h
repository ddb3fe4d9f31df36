#pragma once

#include <memory>

#include "analytics/Analytics.h"
#include "analytics/ExternalAnalytics.h"
#include "boot/SystemBuilder.h"
#include "cloud/sync/ExternalAccounts.h"

struct ExternalAccountsSynchronizationSystem {
    std::shared_ptr<IExternalAccountRegistry> externalAccountRegistry;
    std::shared_ptr<IExternalAccountRepository> externalAccountRepository;
};
struct ExternalAccountsSynchronizationSystemBuilder final
    : SystemBuilder<ExternalAccountsSynchronizationSystem, IAnalytics, IExternalAnalytics> {
    ExternalAccountsSynchronizationSystem Build();
};
