#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"

struct PresentPlayerSystem {
    std::shared_ptr<PresentPlayer> player;
};
class PresentPlayerSystemBuilder final : public SystemBuilder<PresentPlayerSystem, IAccount, IUserSettings> {
public:
    using SystemBuilder::SystemBuilder;
    PresentPlayerSystem Build() override;
};
