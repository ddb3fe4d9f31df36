#pragma once

#include "boot/SystemBuilder.h"
#include "platform/L.h"
#include "platform/SystemInfo.h"

struct SystemInfoSystem {
    std::shared_ptr<ISystemInfo> systemInfo;
};
class SystemInfoHelperSystemBuilder final : public SystemBuilder<SystemInfoSystem> {
public:
    using SystemBuilder::SystemBuilder;
    SystemInfoSystem Build() override;
};

struct LocalizationSystem {
    std::shared_ptr<ILocalizationRuntime> localizationRuntime;
};
// Makes the texts available through `L`, in the language of the device.
class LocalizationSystemBuilder final : public SystemBuilder<LocalizationSystem, StringFormattingOptions> {
public:
    using SystemBuilder::SystemBuilder;
    LocalizationSystem Build() override;
};
