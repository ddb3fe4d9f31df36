#pragma once

#include <memory>

#include "boot/RuntimeConsole.h"
#include "boot/SystemBuilder.h"

struct OnDeviceConsoleSystem {
    std::shared_ptr<IRuntimeConsole> runtimeConsole;
};
struct OnDeviceConsoleSystemBuilder final : SystemBuilder<OnDeviceConsoleSystem> {
    OnDeviceConsoleSystem Build();
};
