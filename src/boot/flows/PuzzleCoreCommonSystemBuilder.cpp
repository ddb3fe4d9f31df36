/*
 * Builds the flow stack, and the full-screen manager around the transition it was given.
 */
#include "boot/PuzzleCoreCommonSystemBuilder.h"

#include "boot/BuilderOf.h"

PuzzleCoreCommonSystem PuzzleCoreCommonSystemBuilder::Build() {
    const auto& [transition] = needed;
    return {std::make_shared<FlowStack>(), std::make_shared<FullScreenManager>(transition)};
}
template BuilderInfo BuilderOf<PuzzleCoreCommonSystemBuilder>();
