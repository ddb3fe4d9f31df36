#pragma once

#include <memory>

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/StoreLauncher.h"

struct AppStoreLauncherSystem {
    std::shared_ptr<IStoreLauncher> storeLauncher;
};
class AppStoreLauncherSystemBuilder final : public SystemBuilder<AppStoreLauncherSystem, IConstantsProvider> {
public:
    using SystemBuilder::SystemBuilder;
    AppStoreLauncherSystem Build() override;
};
