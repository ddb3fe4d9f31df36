#pragma once

#include <memory>

#include "boot/SystemBuilder.h"
#include "cloud/sync/UserSettings.h"
#include "inventory/BoostersForSaga.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"

struct BoostersForSagaSystem {
    std::shared_ptr<IBoostersForSaga> boostersForSaga;
};
struct BoostersForSagaSystemBuilder final
    : SystemBuilder<BoostersForSagaSystem, IInventoryManager, IUserSettings, IMainProgression> {
    BoostersForSagaSystem Build();
};
