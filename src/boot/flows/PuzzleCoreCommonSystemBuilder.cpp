#include "boot/PuzzleCoreCommonSystemBuilder.h"

PuzzleCoreCommonSystem PuzzleCoreCommonSystemBuilder::Build() {
    const auto& [transition] = needed;
    return {std::make_shared<FlowStack>(), std::make_shared<FullScreenManager>(transition)};
}
