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
    BuildSupportSystem Build() override {
        const auto& [constants] = needed;
        return {std::make_shared<BuildProperties>(std::stoi(constants->GetConstantValue("BUILD_ID")))};
    }
};
