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
class BoostersForSagaSystemBuilder final
    : public SystemBuilder<BoostersForSagaSystem, IInventoryManager, IUserSettings, IMainProgression> {
public:
    using SystemBuilder::SystemBuilder;
    BoostersForSagaSystem Build() override;
};
