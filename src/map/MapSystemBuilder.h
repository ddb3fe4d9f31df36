#pragma once

#include <memory>

#include "boot/ApplicationLifeCycleEvents.h"
#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"
#include "map/MapFlow.h"

struct MapSystem {
    std::shared_ptr<MapFacade> map;
};
class MapSystemBuilder final
    : public SystemBuilder<MapSystem, IFullScreenManager, IFlowStack, IApplicationLifeCycleEvents> {
public:
    using SystemBuilder::SystemBuilder;
    MapSystem Build() override;
};
