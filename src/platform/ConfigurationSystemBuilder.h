#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "platform/Configuration.h"
#include "platform/SystemInfo.h"

struct ConfigurationSystem {
    std::shared_ptr<IConfigurationGetterFactory> configurationGetterFactory;
    std::shared_ptr<IConfigurationManager> configurationManager;
    std::shared_ptr<IConfigurationRepository> configurationRepository;
    std::shared_ptr<IConfigurationUpdateController> configurationUpdateController;
};
struct ConfigurationSystemBuilder final : SystemBuilder<ConfigurationSystem, ISystemInfo> {
    ConfigurationSystem Build();
};
