#pragma once

#include <memory>

#include "analytics/InstallFacts.h"
#include "boot/SystemBuilder.h"

struct InstallIdSystem {
    std::shared_ptr<IInstallId> installId;
};
class InstallIdSystemBuilder final : public SystemBuilder<InstallIdSystem> {
public:
    using SystemBuilder::SystemBuilder;
    InstallIdSystem Build() override;
};
