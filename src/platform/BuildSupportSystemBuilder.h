#pragma once

#include <memory>

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/BuildProperties.h"

struct BuildSupportSystem {
    std::shared_ptr<IBuildProperties> buildProperties;
};
class BuildSupportSystemBuilder final : public SystemBuilder<BuildSupportSystem, IConstantsProvider> {
public:
    using SystemBuilder::SystemBuilder;
    BuildSupportSystem Build() override;
};
