#pragma once

#include <memory>

#include "boot/RuntimeConsole.h"
#include "boot/SystemBuilder.h"

struct OnDeviceConsoleSystem {
    std::shared_ptr<IRuntimeConsole> runtimeConsole;
};
class OnDeviceConsoleSystemBuilder final : public SystemBuilder<OnDeviceConsoleSystem> {
public:
    using SystemBuilder::SystemBuilder;
    OnDeviceConsoleSystem Build() override;
};
