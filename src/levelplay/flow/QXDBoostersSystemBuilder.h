#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "platform/Configuration.h"

struct QXDBoostersSystem {
    std::shared_ptr<IPreGameBoosters> preGameBoosters;
};
struct QXDBoostersSystemBuilder final : SystemBuilder<QXDBoostersSystem, IConfigurationManager> {
    QXDBoostersSystem Build();
};
