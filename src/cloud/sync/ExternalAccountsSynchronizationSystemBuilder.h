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
class ExternalAccountsSynchronizationSystemBuilder final
    : public SystemBuilder<ExternalAccountsSynchronizationSystem, IAnalytics, IExternalAnalytics> {
public:
    using SystemBuilder::SystemBuilder;
    ExternalAccountsSynchronizationSystem Build() override;
};
