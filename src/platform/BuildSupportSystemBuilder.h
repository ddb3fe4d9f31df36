#pragma once

#include <memory>

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/BuildProperties.h"

struct BuildSupportSystem {
    std::shared_ptr<IBuildProperties> buildProperties;
};
struct BuildSupportSystemBuilder final : SystemBuilder<BuildSupportSystem, IConstantsProvider> {
    BuildSupportSystem Build();
};
