#pragma once

#include <memory>

#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "platform/StoreLauncher.h"

struct AppStoreLauncherSystem {
    std::shared_ptr<IStoreLauncher> storeLauncher;
};
struct AppStoreLauncherSystemBuilder final : SystemBuilder<AppStoreLauncherSystem, IConstantsProvider> {
    AppStoreLauncherSystem Build();
};
