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
struct MapSystemBuilder final : SystemBuilder<MapSystem, IFullScreenManager, IFlowStack, IApplicationLifeCycleEvents> {
    MapSystem Build();
};
