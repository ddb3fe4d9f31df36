#pragma once

#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"

struct PuzzleCoreCommonSystem {
    std::shared_ptr<IFlowStack> flowStack;
    std::shared_ptr<IFullScreenManager> fullScreenManager;
};
struct PuzzleCoreCommonSystemBuilder final : SystemBuilder<PuzzleCoreCommonSystem, IFullScreenTransition> {
    PuzzleCoreCommonSystem Build();
};
