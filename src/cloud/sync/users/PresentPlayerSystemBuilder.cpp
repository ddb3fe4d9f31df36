#include "cloud/sync/PresentPlayerSystemBuilder.h"

#include "boot/BuilderOf.h"

PresentPlayerSystem PresentPlayerSystemBuilder::Build() {
    const auto& [account, settings, requests] = needed;
    const auto player = std::make_shared<PresentPlayer>(account, settings);
    requests->playerBefore = [weak = std::weak_ptr(player)] {
        const auto present = weak.lock();
        return present && present->IsBeingReplaced() ? present->Id() : "";
    };
    return {player};
}
template BuilderInfo BuilderOf<PresentPlayerSystemBuilder>();
