#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/client/RequestFactory.h"
#include "cloud/sync/IAccount.h"
#include "cloud/sync/PresentPlayer.h"
#include "cloud/sync/UserSettings.h"

struct PresentPlayerSystem {
    std::shared_ptr<PresentPlayer> player;
};
struct PresentPlayerSystemBuilder final : SystemBuilder<PresentPlayerSystem, IAccount, IUserSettings, RequestFactory> {
    PresentPlayerSystem Build();
};
