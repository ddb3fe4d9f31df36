#include "platform/BuildSupportSystemBuilder.h"

#include "boot/BuilderOf.h"

BuildSupportSystem BuildSupportSystemBuilder::Build() {
    const auto& [constants] = needed;
    return {std::make_shared<BuildProperties>(std::stoi(constants->GetConstantValue("BUILD_ID")))};
}
template BuilderInfo BuilderOf<BuildSupportSystemBuilder>();
