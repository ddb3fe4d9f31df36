#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "levelplay/flow/PreGameBoosters.h"
#include "platform/Configuration.h"

struct QXDBoostersSystem {
    std::shared_ptr<IPreGameBoosters> preGameBoosters;
};
class QXDBoostersSystemBuilder final : public SystemBuilder<QXDBoostersSystem, IConfigurationManager> {
public:
    using SystemBuilder::SystemBuilder;
    QXDBoostersSystem Build() override;
};
