/*
 * Hands out the shared IInstallId, from a builder that lists no needs.
 */
#pragma once

#include <memory>

#include "analytics/InstallFacts.h"
#include "boot/SystemBuilder.h"

struct InstallIdSystem {
    std::shared_ptr<IInstallId> installId;
};
struct InstallIdSystemBuilder final : SystemBuilder<InstallIdSystem> {
    InstallIdSystem Build();
};
