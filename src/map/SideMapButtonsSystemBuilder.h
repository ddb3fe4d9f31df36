#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "map/SideMapButtons.h"

struct SideMapButtonSystem {
    std::shared_ptr<ISideMapButtonControllerProviderRegistry> Registry;
    std::shared_ptr<ISideButtonsAreaLifecycleHandler> LifecycleHandler;
};
struct SideMapButtonsSystemBuilder final : SystemBuilder<SideMapButtonSystem> {
    SideMapButtonSystem Build();
};
