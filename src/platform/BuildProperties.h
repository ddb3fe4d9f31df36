#pragma once

#include <memory>

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"

// Tells builds of one version apart. The number stands among the build constants.
class IBuildProperties {
public:
    virtual ~IBuildProperties() = default;
    virtual int GetBuildId() const = 0;  // -1 when whoever built the game gave it none
};

class BuildProperties final : public IBuildProperties {
public:
    explicit BuildProperties(int buildId) : buildId(buildId) {}
    int GetBuildId() const override { return buildId; }

private:
    int buildId;
};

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
