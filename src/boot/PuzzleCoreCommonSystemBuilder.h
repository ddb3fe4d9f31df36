#pragma once

#include "boot/FlowStack.h"
#include "boot/FullScreenManager.h"
#include "boot/SystemBuilder.h"

struct PuzzleCoreCommonSystem {
    std::shared_ptr<IFlowStack> flowStack;
    std::shared_ptr<IFullScreenManager> fullScreenManager;
};
class PuzzleCoreCommonSystemBuilder final : public SystemBuilder<PuzzleCoreCommonSystem, IFullScreenTransition> {
public:
    using SystemBuilder::SystemBuilder;
    PuzzleCoreCommonSystem Build() override;
};
