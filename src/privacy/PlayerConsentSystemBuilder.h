#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "privacy/PlayerConsents.h"

struct PlayerConsentSystem {
    std::shared_ptr<IPlayerConsentRegistry> playerConsentRegistry;
    std::shared_ptr<IPlayerConsentsPresenter> playerConsentsPresenter;
};
struct PlayerConsentSystemBuilder final : SystemBuilder<PlayerConsentSystem> {
    PlayerConsentSystem Build();
};
