#pragma once

#include "boot/SystemBuilder.h"
#include "platform/L.h"
#include "platform/SystemInfo.h"

struct SystemInfoSystem {
    std::shared_ptr<ISystemInfo> systemInfo;
};
struct SystemInfoHelperSystemBuilder final : SystemBuilder<SystemInfoSystem> {
    SystemInfoSystem Build();
};

struct LocalizationSystem {
    std::shared_ptr<ILocalizationRuntime> localizationRuntime;
};
// Makes the texts available through `L`, in the language of the device.
struct LocalizationSystemBuilder final : SystemBuilder<LocalizationSystem, StringFormattingOptions> {
    LocalizationSystem Build();
};
