#include "cloud/sync/PresentPlayerSystemBuilder.h"

#include "boot/BuilderOf.h"

PresentPlayerSystem PresentPlayerSystemBuilder::Build() {
    const auto& [account, settings] = needed;
    return {std::make_shared<PresentPlayer>(account, settings)};
}
template BuilderInfo BuilderOf<PresentPlayerSystemBuilder>();
